/** What people say to whoever listens is about nothing: "老板，…，就这些，谢谢". */

const HELLO = [
  '老板娘?(?![的说娘])',
  '[你您]好',
  '[嗯额呃喂哎诶哦]+',
  'OK(?![a-z\\d-])',
  '(?:那[个么]|[好行]的?吧?|是?这样(?:的|啊)?|你?[听记][着好]了?)(?=，)',
  '(?:麻烦你?|你|[帮给]我)*(?:[记开看]一?下|[开来记]一?[个张]?单子?)',
  '麻烦(?:你|帮我)?',
].join('|')
const BYE = [
  '(?:先|暂时|今天|一共|差不多|大概)?(?:就[要拿是]?这(?:些|样|么多|[几一两三][件样条])|先这(?:样|些|么多))',
  '(?:麻烦|辛苦)你?',
  '谢谢[你您]?',
  '[别不]要?[记搞弄开听]错',
  '快点',
  // Behind a number these may be about money: "三百行了".
  '(?<=，|[件条个双套盒箱清信金宝账])(?:行|可以|完|OK|搞定|齐|差不多|好)',
].join('|')
/** Whoever counts says so of what isn't there, */
const NO_MORE = '没有?(?:别|其他)的?|(?:别的|其他的?)[都就]?没有?|(?<=[件条个双套盒箱]，?)没有?'
/** and where goods stand it may be said of them. */
const NO_OTHERS = '(?:别的|其他的?)[都就]?不要|不要别的'

const readEnd = (...words: readonly string[]) =>
  new RegExp(`(?<=.)(?:[，\\s]*(?:${words.join('|')})[了啦啊吧哈呀]*)+[。！]?$`, 'i')
const FRONT = new RegExp(`^(?:(?:${HELLO})[，\\s]*)+(?=.)`, 'i')
const ENDS = {
  count: readEnd(BYE),
  listed: readEnd(BYE, NO_MORE),
  nothing: readEnd(BYE, NO_MORE, NO_OTHERS),
}

/** `there` tells what stands on the screen. */
export function withoutSmallTalk(said: string, there: keyof typeof ENDS = 'nothing'): string {
  return said.replace(FRONT, '').replace(ENDS[there], '')
}
