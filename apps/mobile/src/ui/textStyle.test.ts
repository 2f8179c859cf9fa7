import { expect, it } from 'vitest'
import { fitTextStyle } from './textStyle'

it.each([
  { own: { fontSize: 30 }, drawn: { fontSize: 30, lineHeight: 36 } },
  { own: { fontSize: 30, lineHeight: 32 }, drawn: { fontSize: 30, lineHeight: 32 } },
  { own: { height: 18, color: 'red' }, drawn: { minHeight: 22, color: 'red' } },
  { own: { height: 22 }, drawn: { height: 22 } },
  { own: { height: '100%' }, drawn: { height: '100%' } },
  { own: { fontSize: 30, height: 30 }, drawn: { fontSize: 30, lineHeight: 36, minHeight: 36 } },
])('a title with $own is never cut', ({ own, drawn }) => {
  expect(fitTextStyle(own, 16)).toStrictEqual(drawn)
})
