/** What people say to whoever listens is about nothing: "老板，…，就这些，谢谢". */

const HELLO = [
  '老板娘?(?![的说娘同裤])',
  '[你您]好',
  '[嗯额呃喂哎诶哦]',
  'OK(?![a-z\\d-])',
  '麻烦(?:你|帮我)?',
  // "记下账" is about money, and "记个单肩包" about a bag.
  '(?:麻烦|你|[帮给]我|我想)*(?:[记开看问]一?下(?!账)|[开记]一?[个张]?单子?(?![肩鞋裤衣]))',
  '(?:那[个么]|对了?|不好意思|[好行]的?吧?|是?这样[的啊]?|你?[听记][着好]了?)(?=，)',
]

const PIECE = '[件条个双套盒箱]'
const BYE = [
  '(?:先|今天|一共|差不多|大概)?(?:就[要拿是]?|先|暂时)这(?:些|样|么多|几[件样条])',
  '(?:麻烦|辛苦)你?',
  '[谢多]谢(?:[你您]|老板娘?)?',
  '(?<!备注一下，)[别不]要?[记搞弄开听]错',
  '快点',
  '(?:[帮给]我)?看一?下',
  // Without its pause it may be a name: 林老板.
  '(?<=，)老板娘?',
  // Behind a number these may be about money: "三百行了".
  `(?<=，|${PIECE}|[清信金宝账])(?:行|可以|完|OK|搞定|齐|差不多|好)`,
]
/** "L一件没有" names what didn't come. */
const NO_MORE = ['没有?(?:别|其他)的?', `(?<=${PIECE}，|[信金宝账]，)没有?`]
const NO_OTHERS = ['(?:别的|其他的?)[都就]?(?:不要|没有?)', '不要别的']
/** "26011黑色M，就这两件" says how many, and so does "不要三件，就这两件" of what stands there. */
const ALL_OF_THEM = `(?<=${PIECE}，?)就[要拿是]?这[一两三四五][件条个双样]`

const readEnd = (...words: readonly string[]) =>
  new RegExp(
    `(?<=.)[，\\s]*(?<!备注[^，]*)(?:(?:${words.join('|')})[了啦啊吧哈呀吗]*[，\\s]*)+[。！]?$`,
    'i',
  )
const FRONT = new RegExp(`^(?:(?:${HELLO.join('|')})[，\\s]*)+(?=.)`, 'i')
/** By what stands on the screen: of goods there "别的不要" is said, too, and a stocktake counts what isn't there. */
const ENDS = {
  count: readEnd(...BYE),
  listed: readEnd(...BYE, ...NO_MORE),
  nothing: readEnd(...BYE, ...NO_MORE, ...NO_OTHERS, ALL_OF_THEM),
}

/** No name is cut: a shop may be called 老板娘服饰. */
export function withoutSmallTalk(
  said: string,
  names: readonly string[],
  there: keyof typeof ENDS = 'nothing',
): string {
  const greeting = FRONT.exec(said)?.[0].length ?? 0
  const named = names.map((name) => said.indexOf(name)).filter((at) => at >= 0)
  return said.slice(Math.min(greeting, ...named)).replace(ENDS[there], '')
}
