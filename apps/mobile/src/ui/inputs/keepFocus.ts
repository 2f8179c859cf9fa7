/** Properties of a button beside a field: pressing it leaves the focus in the field, as devices do by themselves. */
export const keepFocus = {}
