import quor


def new_list(*items):
    result = quor.List(quor.Any)()
    result.extend(list(items))
    return result
