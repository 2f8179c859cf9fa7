/** How well a typed, spoken or recognised text fits a product's code and name. */

const CHINESE_SEASON_WORDS = [
  '春款 春装 春季 夏款 夏装 夏季 秋款 秋装 秋季 冬款 冬装 冬季',
  '春夏 春夏款 春夏装 春夏季 春夏新款 秋冬 秋冬款 秋冬装 秋冬季 秋冬新款 夏秋 夏秋款 夏秋装',
  '春 夏 秋 冬 孟春 仲春 季春 早春 初春 中春 暮春 末春 晚春 孟夏 仲夏 季夏 早夏 初夏 中夏 盛夏 晚夏 末夏',
  '孟秋 仲秋 季秋 早秋 初秋 中秋 深秋 暮秋 末秋 晚秋 孟冬 仲冬 季冬 早冬 初冬 中冬 深冬 暮冬 末冬 晚冬',
  '暖冬 隆冬 严冬',
  '新款 新品 新版 新装 最新 全新 上新 年款 年新款 年新品 年春 年夏 年秋 年冬 年春夏 年秋冬',
  '年春装 年夏装 年秋装 年冬装 年春季 年夏季 年秋季 年冬季',
  '爆款 热款 热卖 畅销 人气 经典款 基础款 百搭款 限定 限定款 限量 限量版 独家 特价 清仓 促销 现货 预售 首发',
]
  .flatMap((line) => line.split(' '))
  .sort((a, b) => b.length - a.length)
  .join('|')

const LATIN_SEASON_WORDS = 'SS|AW|FW|SP|SU|AU|S|A|W|F'
/** "2024款" is a year's label, "2024款号" begins a style number. */
const STYLE_WORD = '款(?!号)'

const SEASON_LABEL = new RegExp(
  `^\\d{2,4}(?:${CHINESE_SEASON_WORDS}|${LATIN_SEASON_WORDS}|${STYLE_WORD})`,
)
const LEADING_SEASON_WORDS = new RegExp(`^(?:${CHINESE_SEASON_WORDS}|${STYLE_WORD})+`)
const LAST_SEASON_WORD = new RegExp(`(?:${CHINESE_SEASON_WORDS}|${STYLE_WORD})$`)

/** Code-like words of a text, without years and seasons. */
export function extractSearchTokens(text: string): string[] {
  return [...text.matchAll(/[A-Za-z0-9]+(?:-[A-Za-z0-9]+)*/g)]
    .filter(({ index }) => !SEASON_LABEL.test(text.slice(index)))
    .map(([token]) => token)
}

/** Chinese names in a text, freed of season and marketing words at both ends. */
export function extractChineseTokens(text: string): string[] {
  const runs = text.match(/[\u4e00-\u9fff]+/g) ?? []
  return runs.map(withoutSeasonWords).filter((name) => name.length >= 2)
}

/** 0 to 100. The code decides; the name adds at most 20 and never makes a match alone. */
export function calculateSimilarityScore(
  query: string,
  productCode: string,
  productName?: string | null,
): number {
  const tokens = extractSearchTokens(query).map((token) => token.toLowerCase())
  const code = productCode.toLowerCase()
  const hits = tokens.filter((token) => code.includes(token))
  if (hits.length === 0) return 0

  const prefixBonus = 5 * hits.filter((token) => code.startsWith(token)).length
  const codeScore = Math.min(100, (hits.length / tokens.length) * 80 + prefixBonus)
  return Math.min(100, codeScore + nameScore(query, productName ?? ''))
}

function nameScore(query: string, productName: string): number {
  const words = extractChineseTokens(query)
  if (words.length === 0) return 0
  const name = productName.toLowerCase()
  const hits = words.filter((word) => name.includes(word))
  return Math.round((hits.length / words.length) * 20)
}

function withoutSeasonWords(run: string): string {
  let name = run.replace(LEADING_SEASON_WORDS, '')
  while (LAST_SEASON_WORD.test(name)) name = name.replace(LAST_SEASON_WORD, '')
  return name
}
