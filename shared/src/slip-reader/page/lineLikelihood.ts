/** So little is possible everywhere. */
const LEAST = 1e-6

/**
 * How likely a whole text is by what the model told of each step along a line, as a logarithm: the sum of all ways in which
 * its letters, with gaps between them, may share the steps.
 */
export function likelihoodOf(
  text: string,
  likelihoods: Float32Array,
  letters: readonly string[],
): number {
  const kinds = letters.length + 1
  // A gap is of the first kind.
  const path = [0, ...[...text].flatMap((letter) => [letters.indexOf(letter) + 1, 0])]
  let shares: readonly number[] = path.map((_, at) => (at === 0 ? 1 : 0))
  let likelihood = 0
  for (let step = 0; step < likelihoods.length; step += kinds) {
    const reached = path.map((kind, at) => {
      const mayFollow = kind !== 0 && kind !== path[at - 2]
      const before =
        (shares[at] ?? 0) + (shares[at - 1] ?? 0) + (mayFollow ? (shares[at - 2] ?? 0) : 0)
      return before * ((likelihoods[step + kind] ?? 0) + LEAST)
    })
    const sum = reached.reduce((all, own) => all + own, 0)
    likelihood += Math.log(sum)
    shares = reached.map((own) => own / sum)
  }
  return likelihood + Math.log((shares.at(-1) ?? 0) + (shares.at(-2) ?? 0))
}
