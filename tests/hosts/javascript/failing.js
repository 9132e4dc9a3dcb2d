quor.List(quor.Any)()[3];
