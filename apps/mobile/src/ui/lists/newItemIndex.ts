/** Which row to show after lines were added to a cart; -1 when there is none. */

export function findNewSceneItemIndex(
  previousIds: readonly string[],
  nextIds: readonly string[],
): number {
  const known = new Set(previousIds)
  return nextIds.findIndex((id) => !known.has(id))
}

export function resolvePrefillHandoffScrollIndex(
  mode: 'replace' | 'append',
  previousIds: readonly string[],
  nextIds: readonly string[],
): number {
  return findNewSceneItemIndex(mode === 'replace' ? [] : previousIds, nextIds)
}
