import { expect, it } from 'vitest'
import { readRecognizedText } from './recognizedText'

it('keeps the cells of a table apart that the phone reads as one line', () => {
  const word = (text: string, left: number, width: number) => ({
    text,
    frame: { left, top: 10, width, height: 20 },
  })
  const elements = [
    word('圆领', 0, 40),
    word('短袖', 42, 40),
    word('K', 140, 12),
    word('100', 153, 30),
  ]
  const blocks = readRecognizedText({
    text: '',
    blocks: [
      {
        lines: [
          { text: '圆领短袖 K100', elements },
          { ...word('58', 0, 20), elements: [] },
        ],
      },
    ],
  })
  expect(blocks.map(({ text, bbox }) => [text, bbox[0].x, bbox[2].x])).toEqual([
    ['圆领短袖', 0, 82],
    ['K100', 140, 183],
    ['58', 0, 20],
  ])
})
