quor.List(quor.Any)().at(3);
