/*
 * Checks which names count as system records and that guarded actions on them throw. Recognition
 * depends on the kind as well as the name, and the guards let ordinary names through.
 */
import { describe, expect, it } from 'vitest'
import {
  assertSystemSeedAttributeMutable,
  assertSystemSeedMasterDataMutable,
  isInventorySaleProductCode,
  isSystemSeedMasterDataName,
  systemSeedProductProtectedMessage,
} from './seedData'

describe('records that the system relies on', () => {
  // 均码 is reserved as a size but not as a colour, and 未分类 as a category but not as a brand. Blanks
  // around a name don't hide it.
  it.each([
    ['color', ' 均色 ', true],
    ['color', '均码', false],
    ['color', undefined, false],
    ['size', '不分码', true],
    ['category', '未分类', true],
    ['brand', '未分类', false],
  ])('%s %j is one: %s', (kind, name, expected) => {
    expect(isSystemSeedMasterDataName(kind, name)).toBe(expected)
  })

  it('are neither created again nor changed', () => {
    expect(() => assertSystemSeedAttributeMutable('color', '不分色', 'create')).toThrow(
      '不允许创建系统预留的「不分色」',
    )
    expect(() => assertSystemSeedAttributeMutable('size', '均码', 'delete')).toThrow(
      '不允许删除系统预留的「均码」',
    )
    // An ordinary name must pass, or no colour could ever be deleted.
    expect(() => assertSystemSeedAttributeMutable('color', '红', 'delete')).not.toThrow()
    expect(() => assertSystemSeedMasterDataMutable('category', '未分类', 'update')).toThrow(
      '系统预置数据不可修改',
    )
    expect(() => assertSystemSeedMasterDataMutable('category', '未分类', 'delete')).toThrow(
      '系统预置数据不可删除',
    )
    expect(isInventorySaleProductCode('库存 ')).toBe(true)
    expect(systemSeedProductProtectedMessage('库存')).toBe('「库存」是系统预置商品，不可修改或删除')
  })
})
