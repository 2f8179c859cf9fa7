/** What people say to whoever listens is about nothing: "老板，…，就这些，谢谢". */

const HELLO = [
  '老板娘?(?![的说娘])',
  '[你您]好',
  '[嗯额呃喂哎诶哦]+',
  'OK(?![a-z\\d-])',
  '(?:那[个么]|对了?|不好意思|[好行]的?吧?|是?这样(?:的|啊)?|你?[听记][着好]了?)(?=，)',
  // "记下账" is about money.
  '(?:麻烦|你|[帮给]我|我想)*(?:[记开看问]一?下(?!账)|[开记]一?[个张]?单子?)',
  '麻烦(?:你|帮我)?',
].join('|')
const BYE = [
  '(?:先|今天|一共|差不多|大概)?(?:就[要拿是]?|先|暂时)这(?:些|样|么多|几[件样条])',
  // "26011黑色M，就这两件" says how many.
  '(?<=[件条个双套盒箱]，?)就[要拿是]?这[一两三四五][件条个双样]',
  '(?:麻烦|辛苦)你?',
  '[谢多]谢(?:[你您]|老板娘?)?',
  '[别不]要?[记搞弄开听]错',
  '快点',
  '(?:[帮给]我)?看一?下',
  // Without its pause it may be a name: 林老板.
  '(?<=，)老板娘?',
  // Behind a number these may be about money: "三百行了".
  '(?<=，|[件条个双套盒箱清信金宝账])(?:行|可以|完|OK|搞定|齐|差不多|好)',
].join('|')
/** Whoever counts says so of what isn't there, and "L一件没有" names what didn't come, */
const NO_MORE = '没有?(?:别|其他)的?|(?<=[件条个双套盒箱]，)没有?'
/** and where goods stand it may be said of them. */
const NO_OTHERS = '(?:别的|其他的?)[都就]?(?:不要|没有?)|不要别的'

const readEnd = (...words: readonly string[]) =>
  new RegExp(
    `(?<=.)(?:[，\\s]+|(?<!备注[^，]*))(?:(?:${words.join('|')})[了啦啊吧哈呀吗]*[，\\s]*)+[。！]?$`,
    'i',
  )
const FRONT = new RegExp(`^(?:(?:${HELLO})[，\\s]*)+(?=.)`, 'i')
const ENDS = {
  count: readEnd(BYE),
  listed: readEnd(BYE, NO_MORE),
  nothing: readEnd(BYE, NO_MORE, NO_OTHERS),
}

/** No name is cut: a shop may be called 老板娘服饰. `there` tells what stands on the screen. */
export function withoutSmallTalk(
  said: string,
  names: readonly string[],
  there: keyof typeof ENDS = 'nothing',
): string {
  const greeting = FRONT.exec(said)?.[0].length ?? 0
  const named = names.map((name) => said.indexOf(name)).filter((at) => at >= 0)
  const begin = Math.min(greeting, ...named)
  return said.slice(begin).replace(ENDS[there], '')
}
