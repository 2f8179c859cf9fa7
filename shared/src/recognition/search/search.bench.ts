/*
 * Times two parts of the product search and returns each with the value that is wanted. One is the
 * pinyin of a whole made-up catalogue, the other the planning and ranking of a keyword over a set
 * of recalled products. Products are built from their index alone, so each run works on the same
 * data. The searches use indexes after those of the catalogue, so that their first pass meets
 * fresh names.
 */
import type { Measurement } from '../../../../tools/bench'
import { DAY_MS } from '../../catalog/businessDates'
import { pinyinKey } from '../text/pinyin'
import { buildProductSearchIntent } from './searchIntent'
import { type ProductRankable, sortUnifiedProductSearchResults } from './searchRank'
import {
  assembleProductSearchRecallCandidates,
  buildProductSearchRecallPlan,
  type ProductSearchRecallCandidate,
} from './searchRecall'

/**
 * Month 5 is June, as Date.UTC counts from zero. A fixed time keeps the ages of the products the
 * same in each run.
 */
const NOW_MS = Date.UTC(2025, 5, 1)
const RECALLED = 300
const CATALOGUE = 20_000
const RUNS = 60
const KEYWORDS = ['K1003', 'K10红色连衣裙', '红色 连衣裙', '真司衬衣38码', 'niuzaiku']

/** A search runs at every letter typed; what it computes must not be felt. */
export async function measure(): Promise<readonly Measurement[]> {
  return [measurePinyin(), ...KEYWORDS.map(measureSearch)]
}

function measurePinyin(): Measurement {
  const codes = Array.from({ length: CATALOGUE }, (_, index) => codeOfProduct(index))
  const start = performance.now()
  const sounds = new Set(codes.map(pinyinKey))
  const first = performance.now() - start
  // The number in each code keeps the names apart, so a smaller set means that different names got
  // the same key.
  if (sounds.size < CATALOGUE) throw new Error('products have lost their names')
  // The same names again; the details report what this second pass takes.
  codes.forEach(pinyinKey)
  return {
    what: `pinyin of ${CATALOGUE} product names, ms`,
    value: first,
    wanted: 2000,
    details: `asked again ${(performance.now() - start - first).toFixed(1)} ms`,
  }
}

/** While somebody types, one search after another meets the same products; the first must learn their names. */
function measureSearch(keyword: string, search: number): Measurement {
  // The first keyword starts at product 20000 and the second at 20300, so no keyword meets the
  // products of another.
  const recalled = Array.from({ length: RECALLED }, (_, index) =>
    recalledProduct(CATALOGUE + search * RECALLED + index),
  )
  // Must come before the repeats, which find these names already known. Its time goes only into
  // the details.
  const first = timeOfSearch(keyword, recalled)
  const times = Array.from({ length: RUNS }, () => timeOfSearch(keyword, recalled))
  // Place 30 of 60 in rising order. RUNS must be even: half of an odd number is no index, and the
  // median would be NaN.
  const median = times.sort((a, b) => a - b)[RUNS / 2] ?? Number.NaN
  return {
    what: `planning and ranking ${keyword} over ${RECALLED} products, ms`,
    value: median,
    wanted: 10,
    details: `with names never met before ${first.toFixed(1)} ms`,
  }
}

function timeOfSearch(keyword: string, recalled: readonly RecalledProduct[]): number {
  const start = performance.now()
  const intent = buildProductSearchIntent(keyword)
  const plan = buildProductSearchRecallPlan(intent, { limit: RECALLED })
  const candidates = assembleProductSearchRecallCandidates({
    candidates: recalled,
    hProbe: intent.hProbe,
    maxTotalCandidates: plan.maxTotalCandidates,
  })
  const ranked = sortUnifiedProductSearchResults(candidates, intent, 'sales', NOW_MS)
  const time = performance.now() - start
  // All 300 must come back, whether they fit the keyword or not, or the time would be that of less
  // work.
  if (ranked.length < RECALLED) throw new Error('the search has lost products')
  return time
}

type RecalledProduct = ProductRankable & ProductSearchRecallCandidate

/**
 * The remainders spread the signals: stock from 0 to 39, creation up to 119 days back and the last
 * sale up to 49.
 */
function recalledProduct(index: number): RecalledProduct {
  const productCode = codeOfProduct(index)
  return {
    code: productCode,
    barcode: null,
    id: `product-${index}`,
    productBusinessId: `product-${index}`,
    productCode,
    signals: {
      inventory: index % 40,
      createdAt: NOW_MS - (index % 120) * DAY_MS,
      lastSaleAtMs: NOW_MS - (index % 50) * DAY_MS,
    },
  }
}

const COLORS = ['红色', '藏青', '墨绿', '米白', '焦糖', '酒红', '雾霾蓝', '奶咖', '炭灰', '鹅黄']
const MAKES = ['真丝', '加绒', '韩版', '宽松', '收腰', '复古', '针织', '磨毛', '碎花', '条纹']
const GARMENTS = [
  '连衣裙',
  '衬衣',
  '牛仔裤',
  '风衣',
  '羽绒服',
  '卫衣',
  '半身裙',
  '马甲',
  '凉鞋',
  '毛衣',
]

/**
 * Each of the last three digits picks a word, ones first. Index 20345 takes colour 5, make 4 and
 * garment 3, which gives K20345__酒红收腰风衣. The words repeat after 1000 products; the number doesn't.
 */
function codeOfProduct(index: number): string {
  const words = [COLORS, MAKES, GARMENTS].map(
    (list, place) => list[Math.floor(index / 10 ** place) % list.length],
  )
  return `K${index}__${words.join('')}`
}
