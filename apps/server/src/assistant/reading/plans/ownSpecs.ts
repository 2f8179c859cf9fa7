/** Colours and sizes as the goods have them: 黄 is the only yellow in which they come, and "每个码" each of their sizes. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import { isPurchase, isStocktake, type Page } from '../page'
import {
  everyOf,
  hasEvery,
  isCountOfEach,
  isEvery,
  isEveryOther,
  valuesOfEvery,
} from '../parts/every'
import type { GoodsPart, Group, SpecList, Specs } from '../parts/parts'
import type { ProductWords } from '../words/words'
import { findShade, heldCells } from './held'
import type { ProductLine } from './lines'

interface Surroundings {
  readonly page: Page
  readonly goods: ProductWords | undefined
  /** Where they stand on the screen: of what is there, "每个码" means that. */
  readonly line?: ProductLine | undefined
}

export function nameOwnSpecs(part: GoodsPart, around: Surroundings): GoodsPart {
  const runs = part.groups.map((group) => splitRun(group, part, around))
  const named = colorAll(runs)
  const groups = runs.map((group, index) => {
    const others = named.filter((each, at) => at !== index && !hasEvery(each))
    const specs = group.specs.map((spec, at) => {
      const colors = named[index]?.specs[at]?.colors ?? spec.colors
      return nameSpec(spec, { colors, others, around })
    })
    const to = group.to && nameSpec(group.to, { colors: [], others: [], around })
    return {
      ...group,
      specs,
      ...(to && { to }),
      ...(group.count && isCountOfEach(group) && { isEach: true }),
    }
  })
  return { ...part, groups: groups.filter((_, at) => !isToldInFull(part.groups, at)) }
}

/** "一手，S M L各两件": what is in it. */
function isToldInFull(groups: readonly Group[], at: number): boolean {
  const next = groups[at + 1]
  const sizes = next?.specs.flatMap((spec) => spec.sizes) ?? []
  const isOfRun = groups[at]?.count?.unit === '手' && groups[at].specs.length > 0
  return isOfRun && next?.count !== undefined && next.count.unit !== '手' && sizes.length > 1
}

/** "墨绿S三件M两件": both are green. */
function colorAll(groups: readonly Group[]): readonly Group[] {
  let colors: string[] = []
  return groups.map((group) => ({
    ...group,
    specs: group.specs.map((spec) => {
      if (spec.colors.length > 0) colors = spec.colors
      return { ...spec, colors }
    }),
  }))
}

/** "黑色来一手": every size once, where the shop packs its goods in no other way. */
function splitRun(group: Group, { packs }: GoodsPart, { goods, page }: Surroundings): Group {
  const { count, specs } = group
  const [spec, another] = specs
  // "卡其全是三", of what is on the shelf
  const isOfEach = count && group.isEach && isStocktake(page) && spec?.colors.length === 1
  if (isOfEach && goods?.sizes && !another && spec.sizes.length === 0)
    return { ...group, specs: [{ ...spec, sizes: [everyOf()] }] }
  const isRun = count?.unit === '手' && !packs && goods?.sizes?.length && !goods.packRatio
  if (!isRun || specs.length === 0) return group
  const sized = specs.map((spec) =>
    spec.sizes.length > 0 ? spec : { ...spec, sizes: [everyOf()] },
  )
  return { ...group, specs: sized, isEach: true, count: { ...count, unit: '件' } }
}

interface Beside {
  /** Also where they were said before it only. */
  readonly colors: readonly string[]
  readonly others: readonly Group[]
  readonly around: Surroundings
}

function nameSpec(spec: Specs, beside: Beside): Specs {
  const nameAll = (list: SpecList) =>
    spec[list].flatMap((value) =>
      isEvery(value)
        ? nameEvery(value, { spec, list, ...beside })
        : [nameOne(value, list, beside.around)],
    )
  return { first: spec.first, colors: nameAll('colors'), sizes: nameAll('sizes') }
}

function nameOne(said: string, list: SpecList, { goods, page }: Surroundings): string {
  // What is bought may come in a red that the shop hasn't had.
  if (list === 'sizes' || !goods?.colors || isPurchase(page)) return said
  return findShade(said, goods.colors)
}

function nameEvery(
  said: string,
  {
    spec,
    list,
    colors,
    others,
    around,
  }: Beside & { readonly spec: Specs; readonly list: SpecList },
): readonly string[] {
  const { goods, line } = around
  const same = line ? heldCells(line, [{ ...spec, [list]: [] }]) : []
  // "两个颜色的M也各补四件", where there are none in M yet
  const held = line && same.length === 0 && list === 'colors' ? heldCells(line, []) : same
  const there = held.map((cell) => (list === 'colors' ? cell.axis1Value : cell.axis2Value))
  const axis = list === 'colors' ? 'color' : 'size'
  const missing = goods?.[list]?.filter(
    (value) => !there.some((other) => isSameSpecValue(other, value, axis)),
  )
  const isOnly = line?.cells?.length === 1
  const standing = there.length > 0 && !isOnly ? [...new Set(there)] : goods?.[list]
  const own = isEveryOther(said) ? missing : standing
  const all = valuesOfEvery(said, own) ?? [said]
  // "每个码两件，2XL没有"
  const isBeside = (each: Specs) =>
    list === 'sizes'
      ? each.colors.length === 0 || each.colors.some((color) => colors.includes(color))
      : each.sizes.length === 0 || each.sizes.some((size) => spec.sizes.includes(size))
  const excepted = others
    .flatMap((group) => group.specs)
    .filter(isBeside)
    .flatMap((each) => each[list])
  return all.filter((value) => !excepted.some((other) => isSameSpecValue(other, value, axis)))
}
