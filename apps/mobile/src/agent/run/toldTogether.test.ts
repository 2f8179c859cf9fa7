/*
 * Checks how labels are joined: unlike ones stay as they are, like ones are merged under three
 * names, and sentences beyond the fifth are only counted.
 */
import { expect, it } from 'vitest'
import { tellTogether } from './toldTogether'

const codes = Array.from({ length: 25 }, (_, index) => `K${index + 1} 连衣裙`)

it.each([
  ['one thing as it is', ['已更新 2001 数量：红/M 10 件、黑/L 4 件，共 14 件']],
  [
    'different things one after the other',
    ['已选择客户：王五', '已清空', 'K1 规格和数量已是指定值'],
  ],
])('tells %s', (_, labels) => {
  expect(tellTogether(labels)).toBe(labels.join('；'))
})

it('names the first of many goods, and keeps what is left to do with them', () => {
  // A1 and B2 go on after the name, so they form a group apart from the 25 plain additions.
  const labels = [
    '已选择客户：王五',
    ...codes.map((code) => `已添加商品：${code}`),
    ...['A1', 'B2'].map((code) => `已添加商品：${code}，请填写颜色尺码的数量`),
    ...codes.map((code) => `${code} 在盘点列表中，请核对数量`),
  ]
  expect(tellTogether(labels).split('；')).toEqual([
    '已选择客户：王五',
    '已添加商品：K1 连衣裙、K2 连衣裙、K3 连衣裙等 25 款',
    '已添加商品：A1、B2，请填写颜色尺码的数量',
    'K1 连衣裙、K2 连衣裙、K3 连衣裙等 25 款 在盘点列表中，请核对数量',
  ])
})

it('counts what it has no room for', () => {
  // No two of these merge, as each is a sentence of its own: 5 are told and 20 counted.
  const labels = codes.map((code, index) => `已更新 ${code} 数量，共 ${index} 件`)
  expect(tellTogether(labels)).toBe([...labels.slice(0, 5), '另有 20 项'].join('；'))
})
