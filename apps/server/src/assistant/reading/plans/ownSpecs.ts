/** Colours and sizes as the goods have them: 黄 is the only yellow in which they come, and "每个码" each of their sizes. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import { everyOf, hasEvery, isEvery, valuesOfEvery } from '../every'
import { isPurchase, type Page } from '../page'
import type { GoodsPart, Group, SpecList, Specs } from '../parts'
import type { ProductWords } from '../words'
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
  const groups = runs.map((group) => {
    const others = runs.filter((each) => each !== group && !hasEvery(each))
    const specs = group.specs.map((spec) => nameSpec(spec, others, around))
    const to = group.to && nameSpec(group.to, [], around)
    return {
      ...group,
      specs,
      ...(to && { to }),
      ...(group.count && hasEvery(group) && { isEach: true }),
    }
  })
  return { ...part, groups }
}

/** "黑色来一手": every size once, where the shop packs its goods in no other way. */
function splitRun(group: Group, { packs }: GoodsPart, { goods }: Surroundings): Group {
  const { count, specs } = group
  const isRun = count?.unit === '手' && !packs && goods?.sizes?.length && !goods.packRatio
  if (!isRun || specs.length === 0) return group
  const sized = specs.map((spec) =>
    spec.sizes.length > 0 ? spec : { ...spec, sizes: [everyOf(undefined)] },
  )
  return { ...group, specs: sized, isEach: true, count: { ...count, unit: '件' } }
}

function nameSpec(spec: Specs, others: readonly Group[], around: Surroundings): Specs {
  const nameAll = (list: SpecList) =>
    spec[list].flatMap((value) => nameValue(value, list, { spec, others, around }))
  return { first: spec.first, colors: nameAll('colors'), sizes: nameAll('sizes') }
}

interface Beside {
  readonly spec: Specs
  readonly others: readonly Group[]
  readonly around: Surroundings
}

function nameValue(
  said: string,
  list: SpecList,
  { spec, others, around }: Beside,
): readonly string[] {
  const { goods, line, page } = around
  const own = goods?.[list]
  const axis = list === 'colors' ? 'color' : 'size'
  if (!isEvery(said)) {
    // What is bought may come in a red that the shop hasn't had.
    const isShaded = list === 'colors' && own && !isPurchase(page)
    return [isShaded ? findShade(said, own) : said]
  }
  const held = line ? heldCells(line, [{ ...spec, [list]: [] }]) : []
  const there = held.map(({ axis1Value, axis2Value }) =>
    list === 'colors' ? axis1Value : axis2Value,
  )
  const all = valuesOfEvery(said, there.length > 0 ? [...new Set(there)] : own) ?? [said]
  // "每个码两件，2XL没有"
  const besides = others
    .flatMap((group) => group.specs)
    .filter((each) => isBeside(each, spec, list))
  const excepted = besides.flatMap((each) => each[list])
  return all.filter((value) => !excepted.some((other) => isSameSpecValue(other, value, axis)))
}

/** Of the same colour, where it is about sizes. */
function isBeside(each: Specs, spec: Specs, list: SpecList): boolean {
  const other = list === 'colors' ? 'sizes' : 'colors'
  return each[other].length === 0 || each[other].some((value) => spec[other].includes(value))
}
