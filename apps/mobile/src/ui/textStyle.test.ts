import { expect, it } from 'vitest'
import { fitTextBox } from './textStyle'

it.each([
  { own: { fontSize: 30 }, added: { lineHeight: 36 } },
  { own: { fontSize: 30, lineHeight: 32 }, added: { lineHeight: 32 } },
  { own: { height: 18 }, added: { height: undefined, minHeight: 22 } },
  { own: { height: 22 }, added: {} },
  { own: { height: '100%' }, added: {} },
  {
    own: { fontSize: 30, height: 30 },
    added: { lineHeight: 36, height: undefined, minHeight: 36 },
  },
])('a title with $own is never cut', ({ own, added }) => {
  expect(fitTextBox(own, 16)).toStrictEqual(added)
})
