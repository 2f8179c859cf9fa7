import { IN_ALL, joinToGoods, readSpokenGoods } from './spokenGoods'
import { FIGURE, NUMBER, readNumber, UNIT } from './spokenNumbers'

/** More than a minute of speech. The rules take four times as long over twice as much, and hold up everybody. */
export const LONGEST_SENTENCE = 500

const MISTAKEN = '(?:不对|不是|说?错了)'
/** "2001两件，不对，三件"; but 二零零一十二件 doesn't say where its number ends. */
const RECOUNTED = new RegExp(
  `(?:(?=两)|(?<![零一二三四五六七八九]|\\d(?=\\d)))${NUMBER}(${UNIT})[，。,；;\\s]+${MISTAKEN}[，。,；;\\s]*(?:应该)?(?:是|要|改成|改为)?(${NUMBER}\\1)$`,
)
/** "2001两件，不对，蓝色": nobody but the user knows how much of it still holds. */
const TAKEN_BACK = new RegExp(`(?:^|[，。,；;\\s])${MISTAKEN}(?:[，。,；;\\s]|$)`)

export function isTakenBack(text: string): boolean {
  return TAKEN_BACK.test(text)
}

const PAUSE = new RegExp(
  [
    '[，。,；;！!？?]|然后|还有(?!货|[几多吗没])|(?<!行|\\d{3})再(?=加|来|把)',
    `、(?=[a-z]{0,4}-?\\d{3,}[^，。]*${UNIT})`,
    // "2001和2002各两件"
    '(?<=\\d)(?:和|跟|、)(?=[a-z]{0,4}-?\\d{3,}各)',
    // "实收五百微信"
    `(?<=${FIGURE}|${UNIT}|[块元])(?=(?:现金|微信|支付宝)(?:付款?|支付)?$)`,
  ].join('|'),
  'i',
)
/** 2001两件2002三件 are two wishes. In 2001两件1800一件 the second number may be a price. */
const NEXT_ITEM = new RegExp(
  `(?<=^[a-z]{0,4}-?\\d{3}.*${UNIT})(?:和|跟|加)?(?=(?:[a-z]{1,4}-?\\d{2,}|\\d{4,5})(?![\\d.块元]|(?<!\\d{5})一件$).*${NUMBER}${UNIT})`,
  'i',
)
const IDLE_BEFORE =
  /^(?:(?:老板娘?|美女|帅哥|亲|[你您]好|喂)(?=[来要拿给\s\da-z])|请|麻烦|帮我|给我|好的|那个|另外|还(?=要)|[呃嗯额哦]+)*把?(?=.)/
const IDLE_BEHIND = new RegExp(`(?<=${UNIT}|[\\d块元折])(?:就(?:行|好|可以|够)了?)?[啊吧哦哈呀]?$`)

/** A sentence may wish for several things; a figure that comes after a pause belongs to the goods before. */
export function splitWishes(text: string): readonly string[] {
  const meant = text.replace(RECOUNTED, '$2')
  if (isTakenBack(meant)) return [text]
  const wishes: string[] = []
  const parts = writeAsTyped(meant).split(PAUSE)
  for (const part of parts.flatMap((each) => each.trim().split(NEXT_ITEM))) {
    const wish = part.trim().replace(IDLE_BEFORE, '').replace(IDLE_BEHIND, '')
    const before = wishes.at(-1)
    // "外套一件，袜子一双，一共三百" isn't what the socks cost.
    const isOfSeveral =
      IN_ALL.test(wish) && wishes.slice(0, -1).some((each) => readSpokenGoods(each)?.unit)
    const joined = before && !isOfSeveral && joinToGoods(before, wish)
    if (joined) wishes.splice(-1, 1, joined)
    else if (wish) wishes.push(wish)
  }
  return countAlike(wishes)
}

/** "2001，2002各两件": two of the first, too. */
function countAlike(wishes: readonly string[]): readonly string[] {
  let ofEach = ''
  const fromBehind = [...wishes].reverse().map((wish) => {
    const { productCode, quantity, isEach, cells = [] } = readSpokenGoods(wish) ?? {}
    if (productCode && quantity === undefined && !isEach) return wish + ofEach
    const isOfEach = productCode && isEach && cells.length < 2
    ofEach = (isOfEach && /各.+$/.exec(wish)?.[0]) || ''
    return wish
  })
  return fromBehind.reverse()
}

/** "26246x2", as people type it. */
const TIMES = /(?:\s*[×*]\s*|(?<=(?:^|[\s，,。])\d{3,})x|\s+x\s*)(\d+)(?![\da-z])/gi

/** "SML各5" */
const EACH_UNCOUNTED = new RegExp(`各(${NUMBER})(?=[，,。\\s]|$)`, 'g')
/** "黑M也一件" */
const ALSO = new RegExp(`也(?:[来要拿])?(?=${NUMBER}${UNIT})`, 'g')

/** "A杠88" is A-88, "三十码" the size 30, and "各来两件" two of each. */
function writeAsTyped(text: string): string {
  return (
    text
      .replace(
        /^(?:好的?|行|可以|老板娘?|美女|帅哥|亲|[你您]好|喂|[呃嗯额哦]+)[，,。\s]+|(?<=.)[，,。\s]*谢谢.*$/g,
        '',
      )
      .replace(ALSO, '')
      .replace(EACH_UNCOUNTED, '各$1件')
      .replace(/各[来要拿](?=[\d一二两三四五六七八九十])/g, '各')
      .replace(/(?<=[a-z\d])杠(?=[a-z\d])/gi, '-')
      // Apart from an item number before it: K305二十八码 is no K30528.
      .replace(/[二三四五]十[一二三四五六七八九]?(?=码)/g, (size) => ` ${readNumber(size)}`)
      .replace(/(?<!第[一二三]件.*)(?:半价|打?对折)/g, '五折')
      .replace(TIMES, ' $1件')
  )
}
