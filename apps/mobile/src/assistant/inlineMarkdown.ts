/**
 * The marks within a line of the assistant's prose. A model's text must not load pictures or open addresses: of both
 * only the words are shown.
 */

export interface InlinePart {
  readonly text: string
  readonly look: 'plain' | 'bold' | 'italic' | 'code'
}

export function parseInlineMarkdown(line: string): readonly InlinePart[] {
  const words = line.replace(/!?\[([^\]]*)\]\([^)]*\)/g, '$1')
  return words.split(MARKED).flatMap((text): readonly InlinePart[] => {
    if (text === '') return []
    const mark = MARKS.find(({ pattern }) => pattern.test(text))
    return [
      mark ? { text: text.slice(mark.size, -mark.size), look: mark.look } : { text, look: 'plain' },
    ]
  })
}

const MARKED = /(\*\*[^*]+\*\*|`[^`]+`|\*[^*\s][^*]*\*)/

const MARKS = [
  { pattern: /^\*\*[^*]+\*\*$/, size: 2, look: 'bold' },
  { pattern: /^`[^`]+`$/, size: 1, look: 'code' },
  { pattern: /^\*[^*]+\*$/, size: 1, look: 'italic' },
] as const
