/*
 * Checks how the assistant's prose is cut up before it is drawn. Block parsing separates tables
 * from text and turns rows into records by heading; inline parsing finds the marks within one
 * line. The samples are mostly malformed or hostile to a naive split.
 */
import { expect, test } from 'vitest'
import { parseInlineMarkdown } from './inlineMarkdown'
import {
  markdownTableColumns,
  markdownTableRowsToRecords,
  parseMarkdownContentBlocks,
} from './markdownBlocks'

test('a table stands between the texts around it, its cells without marks', () => {
  // Three rows are uneven on purpose: the third cell of A1 has no heading and is dropped, the row
  // with a single cell is left out, and the empty cell of B2 stays as an empty value.
  const text =
    '前面\n\n| **款号** | 销量 |\n| :--- | ---: |\n| `A1` | 3 | 多 |\n| 只一格\n| B2 |  |\n\n后面'
  const [before, table, after] = parseMarkdownContentBlocks(text)
  expect([before, after]).toEqual([
    { type: 'text', text: '前面' },
    { type: 'text', text: '后面' },
  ])
  if (table?.type !== 'table') throw new Error('There is no table')
  expect(markdownTableColumns(table).map(({ label }) => label)).toEqual(['款号', '销量'])
  expect(markdownTableRowsToRecords(table)).toEqual([
    { 款号: 'A1', 销量: '3' },
    { 款号: 'B2', 销量: '' },
  ])
})

test.each([
  [
    'two hyphens make no table',
    '| a | b |\n| -- | -- |',
    [{ type: 'text', text: '| a | b |\n| -- | -- |' }],
  ],
  ['a table without rows vanishes', '| a | b |\n| --- | --- |', []],
  ['blanks are nothing', ' \n ', []],
])('%s', (_, text, blocks) => expect(parseMarkdownContentBlocks(text)).toEqual(blocks))

test('a picture or a link is only its words', () => {
  // The link's address contains a bracket of its own. The match ends at the first closing one, so
  // a stray bracket remains as plain text, but nothing of the address.
  const line = '看 **这里** ![图](http://x/y.png) [网站](javascript:alert(1)) `A1`'
  const parts = parseInlineMarkdown(line)
  expect(parts.map(({ text }) => text).join('')).not.toMatch(/http|javascript:/)
  expect(parts.filter(({ look }) => look !== 'plain')).toEqual([
    { text: '这里', look: 'bold' },
    { text: 'A1', look: 'code' },
  ])
})
