/** Products of the list that is shown, called by their number or name or a part of it, and what is said of them. */

import type { ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { writeItemNumber } from '../spokenNumbers'
import { countSpecs, readSpecs } from '../spokenSpecs'
import { linesOf, type ProductLine } from './answer'

export interface NamedProduct {
  readonly name: string
  /** Several, when the name fits several. None: it may be written in another way on the list. */
  readonly lines: readonly ProductLine[]
  readonly rest: string
}

const ITEM_NUMBER = /^[a-z]{0,4}-?\d{3,}(?:-\d+)*/i

export function readNamedProduct(
  said: string,
  page: ScreenAgentPageSnapshot,
): NamedProduct | undefined {
  const text = writeItemNumber(said)
  const lines = linesOf(page)
  const named = lines.map((line) => readName(text, line, page))
  const name = named.reduce((longest, each) => (each.length > longest.length ? each : longest), '')
  const written = name || ITEM_NUMBER.exec(text)?.[0]
  if (!written) return undefined
  return {
    name: written.toUpperCase(),
    lines: name ? lines.filter((_line, index) => named[index] === name) : [],
    rest: text.slice(written.length).replace(/^[的\s]+/, ''),
  }
}

/** As much of the text as is a part of the line's name. */
function readName(text: string, { label = '' }: ProductLine, page: ScreenAgentPageSnapshot) {
  const parts = label.toUpperCase().split(/[/\s]+/)
  for (let length = text.length; length > 0; length -= 1) {
    const name = text.slice(0, length)
    const isWhole = parts.includes(name.toUpperCase())
    const isPart = isLongEnough(name) && parts.some((part) => part.includes(name.toUpperCase()))
    if (isWhole || (isPart && !isSpec(name, page))) return name
  }
  return ''
}

function isLongEnough(name: string): boolean {
  return /^[\u4e00-\u9fff]{2,}$/.test(name) || /^[a-z-]*\d{3,}[\d-]*$/i.test(name)
}

/** 红色 begins the name of many goods. */
function isSpec(name: string, page: ScreenAgentPageSnapshot): boolean {
  const specs = readSpecs(name, page)
  return specs !== undefined && countSpecs(specs) > 0
}
