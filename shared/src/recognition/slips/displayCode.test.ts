import { expect, it } from 'vitest'
import { applyPurchaseOcrDisplayCodeToFields } from './displayCode'

it.each([
  ['A/B', ['款号', '名称'], ['A', 'B']],
  ['A', ['款号', '名称'], ['A', '']],
  ['A__B/C', ['款号', '数量'], ['A/B/C', 'old']],
  ['A/B', ['颜色', '数量'], ['A/B', 'old']],
  ['A__B__C', ['款号', '名称', '产地'], ['A', 'B', 'C']],
  ['A/1 __ B', ['款号', '名称', '产地'], ['A/1', 'B', '']],
  ['A/B/C/D', ['款号', '名称', '产地'], ['A', 'B', 'C']],
  ['  ', ['款号', '数量', '名称'], ['', 'old', '']],
  ['', ['数量', '颜色'], ['', 'old']],
])('the code %j in the fields %j', (code, names, values) => {
  const fields = names.map((name) => ({ name, value: 'old' }))
  const written = applyPurchaseOcrDisplayCodeToFields(code, fields)
  expect(written).toEqual(names.map((name, index) => ({ name, value: values[index] })))
})
