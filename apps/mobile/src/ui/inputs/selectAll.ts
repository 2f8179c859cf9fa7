/** The fields of a phone select their text themselves. */
export const selectsItself = true

export function selectAll(_event: { readonly target: unknown }): void {}
