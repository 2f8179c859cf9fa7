import { type Candidate, KNOWN, type WordReader } from '../words/tokens'

/** Any part of a name that has a Chinese character: who asks about 针织 means all that is knitted. */
export function readPartsOfNames<Word>(
  allNames: readonly string[],
  meaning: (name: string) => Word,
  cost = KNOWN,
): WordReader<Word> {
  const names = allNames.join('\n').toUpperCase()
  return (text, at) => {
    const found: Candidate<Word>[] = []
    for (let end = at + 2; end <= text.length; end += 1) {
      const name = text.slice(at, end).toUpperCase()
      if (/\s/.test(name) || !names.includes(name)) break
      const isName = /[\u4e00-\u9fff]/.test(name)
      if (isName) found.push({ word: meaning(name), length: name.length, cost })
    }
    return found
  }
}
