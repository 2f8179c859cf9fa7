/** What a delivery lacks, and how its pieces are shared out, as plain changes: "灰的有一件脏了没收" is "灰的减一件". */

import { isPurchase, type Page } from '../page'
import { countPieces } from '../plans/held'
import { linesOf, readLabel } from '../plans/lines'
import { findPiles, pilesOf, sumOf } from '../plans/piles'
import { LATER } from '../words/sayings'
import { NUMBER, readNumber, UNIT } from '../words/spokenNumbers'
import { COUNT, type Plainer, replaceEach } from './plainer'
import { priceAnew } from './pricedAlike'

/**
 * Every pattern below puts NAME in group 1, and it may match nothing, so an empty name means that
 * no goods were named. The wordy form is lazy and gives way to whatever follows it.
 */
const NAME = '(\\d\\d码?的?|[^，,。\\d]{0,8}?)'
/**
 * FLAW, NOT_TAKEN, MISSING and STRUCK have only non-capturing groups. A capturing one would shift
 * the group numbers by which the functions read name and count.
 */
const FLAW =
  '(?:(?:拉链|扣子|带子|袖子|领子|袖口|领口|标签)?[有是]?点?(?:[破坏脏断]|(?:颜色|尺?码)不对|[没缺][缝标]|沾了?[油灰脏]|次品|残次|瑕疵|污渍|油渍|破?了?个?洞|开线|脱线|掉色|褪色|起球|染色|色差|线头|抽丝|勾丝|发霉|变形|缩水|有?问题|有?毛病))'
const NOT_TAKEN =
  '(?:(?:当场|直接|就|都|也|让|给|[他她]们?|司机|送货的|厂[里家])*(?:[没不][收要进算入]|退(?:回去?|掉|货|给)?|[扣减去划]掉|[拿带](?:回去|走))[他她]?们?了?)'

/** "L里头有一条破的，当场给他拿回去了，不算" */
const SOME_UNFIT = new RegExp(
  `^(?:${COUNT}里[头面]?)?${NAME}(?:里[头面]?|当中|其中|中间)?(?:${COUNT}里[头面]?)?(?:混了|有|[挑拣翻]出来?了?)*(${COUNT})(?:[是有带]|都|点)*${FLAW}[了的]*(?:[，,]?${NOT_TAKEN})+$`,
)
/** "卡其的退两件给他，勾丝" */
const SENT_BACK = new RegExp(
  `^${NAME}(?:当场|直接|要|得)*退(?:掉|回去?|了|给(?:[他她]们?|厂[里家]))*(${COUNT})(?:给(?:[他她]们?|厂[里家])|回去)?了?(?:[，,](?:[留剩]${COUNT}|[^，,\\d]*(?:${FLAW}|太[大小长短薄厚])[^，,\\d]*))?$`,
)
/** "羊毛衫打开有个洞，退一件" */
const FLAW_FIRST = new RegExp(
  `^${NAME}(?:${COUNT})?(?:[拆打]开)?[是有带个条点都]*(?:洗标|线)?${FLAW}[了的]*[，,][就得要]*退(?:掉|回去?|了|他)*(${COUNT})$`,
)
/** "五件里坏了一件，退" */
const UNFIT_COUNTED = new RegExp(
  `^${NAME}(?:${COUNT})?(?:里[头面]?)?[有是]?${FLAW}了?(${COUNT})(?:[，,]?${NOT_TAKEN})+$`,
)
/**
 * Of the four patterns the first that matches gives name and count; without a match the count
 * stays empty and nothing is said. With three L on the page, "L里头有一条破的，当场给他拿回去了，不算" becomes
 * "L减一条".
 */
function leaveUnfit(text: string, page: Page): string | undefined {
  const [, name = '', count = ''] =
    [SOME_UNFIT, SENT_BACK, FLAW_FIRST, UNFIT_COUNTED]
      .map((said) => said.exec(text))
      .find(Boolean) ?? []
  const piles = pilesOf(page)
  // Without a name the flaw may be in any pile, so the count is measured against the whole
  // delivery.
  const held = sumOf(name ? findPiles(name, piles, page) : piles)
  // The last character is the unit, so "两件" is read as "两". More must be held than is sent back,
  // as this is a deduction and not a removal. A number that can't be read falls back to held, and
  // held > held fails.
  return count && held > (readNumber(count.slice(0, -1)) ?? held) ? `${name}减${count}` : undefined
}

const MISSING =
  '(?:(?:这[次回批]|都|也|还|先|暂时|一[件条个])*(?:没(?:有|现?货|到货?|来|进|送来?|发来?)|退(?:给(?:[他她]们?|司机|师傅|厂[里家])|回去?|掉)|[断缺][货码色]|[来到发送]不[了出]|退掉?不[进要]|不来|忘了?[带发送装]|不进|不到货)了?)'
/**
 * COMING_LATER captures this part: whether the speaker also wants the goods struck out decides
 * what leaveMissing does with goods that come later.
 */
const STRUCK = '(?:[就先都也]*(?:[去划删拿撤]掉|删除?|不要)了?)'
const ALL_MISSING = new RegExp(
  `^(?:不对[，,])?${NAME}的?(?:[那这][款个件条种])?(?:[他她]们?|厂[里家])?${MISSING}(?:[，,](?:${MISSING}|${STRUCK}|就[剩有]?${NUMBER}个(?:颜?色|尺?码)))*$`,
)
/** "焦糖的明天到" */
const COMING_LATER = new RegExp(
  `^${NAME}的?[要得等]*${LATER}[来到发送补进有]货?(?:[，,](${STRUCK}))?$`,
)
/** "他说少的明天补": pieces, and no money. */
const OWED_PIECES = new RegExp(
  `^(?:[他她]们?|厂[里家]|老板)?说?[少缺漏]的(?:[那这]?(?:${NUMBER})?${UNIT})?[他她]?们?(?:${LATER}|不[补给认])`,
)
/**
 * Tells a colour or a size from other words by how it ends: "卡其", "XL" and "28码" pass. A missing
 * colour or size that isn't on the page can be ignored; with any other name it isn't clear what
 * was meant.
 */
const SPEC = /(?:[色红黑白蓝绿黄灰紫粉棕杏青米咖橙糖其]|[SML]码?|^\d\d码?)$/i
/** "灰的那个没到货"; of a colour that doesn't stand there, nothing has to go. */
function leaveMissing(text: string, page: Page): string | undefined {
  // Here the pieces owed have no name that could be looked up, so this is settled before a name is
  // asked for.
  if (OWED_PIECES.test(text)) return '就这些'
  // A sentence about later arrival is read with COMING_LATER alone, because only there does the
  // second group hold the word for striking out.
  const isLater = COMING_LATER.test(text)
  const [, name = '', struck] = (isLater ? COMING_LATER : ALL_MISSING).exec(text) ?? []
  const piles = pilesOf(page)
  if (!name || piles.length === 0) return undefined
  const isHeld = findPiles(name, piles, page).length > 0
  // Goods on the page that merely come later give no result. They are removed if that was also
  // said, as in "焦糖的明天到，去掉", or if they are plainly missing.
  if (isHeld) return isLater && !struck ? undefined : `${name}不要了`
  // NAME keeps the 的 of a numeric size, as in "28码的", and SPEC would fail on it.
  return SPEC.test(name.replace(/的$/, '')) ? '就这些' : undefined
}

/** "鹅黄只有M，三件", where no yellow ones stand */
const ONLY_IN = new RegExp(
  `^${NAME}(?:只[有到来发送给进收]了?|就)(?=[\\dXSML、和跟]+码?[，,]${NUMBER})`,
)
/**
 * Turns "鹅黄只有M，三件" into "鹅黄M三件". The sizes stand in a lookahead, so replacing the match by the
 * name leaves them in place, and the comma dropped after that is the one between size and count.
 * If the name is already held, the sentence may be about those goods and is left alone.
 */
function nameOnly(text: string, page: Page): string | undefined {
  const [said, name = ''] = ONLY_IN.exec(text) ?? []
  const isNew = name !== '' && findPiles(name, pilesOf(page), page).length === 0
  return said && isNew ? text.replace(ONLY_IN, '$1').replace(/[，,]/, '') : undefined
}

/**
 * SHARED needs this word only after a stated number of sizes or colours; its other branch, "也这么分",
 * points to a division already on the page.
 */
const EVENLY = '(?:平均分?|平分|均分|均摊)(?:一下|开|配)?'
const SHARED = new RegExp(
  `^${NAME}(?:的|[也都]?是|总共|一共|来了?|到了?|这)*(${NUMBER})(${UNIT})[，,]?(?:(?:这|分成|分)*(${NUMBER})个(尺?码|颜?色)${EVENLY}|(?:也|同样|还是|照样|跟?[它上前]面?)*(?:一样(?:的?分法?|地?分)|[这那]么分|这样分))$`,
)
/** "灰色总共六件，这三个码平分", and "米色六件，也这么分" */
function shareOut(text: string, page: Page): string | undefined {
  const [said, name = '', all, unit, number, axis = '码'] = SHARED.exec(text) ?? []
  const piles = pilesOf(page)
  // With several product lines it would be unclear whose sizes or colours are meant.
  if (!said || linesOf(page).length !== 1) return undefined
  const isOfColors = axis.endsWith('色')
  // Several piles can share a size or a colour, so the distinct values are counted and not the
  // piles.
  const held = [...new Set(piles.map((pile) => (isOfColors ? pile.color : pile.size)))]
  // "也这么分" can only be copied as an even split if the piles on the page are equal themselves.
  const isEven = new Set(piles.map(({ quantity }) => quantity)).size === 1
  // A stated number wins. Otherwise an even page lends its own number of sizes, and an uneven one
  // gives 0, which the check below turns away.
  const parts = readNumber(number) ?? (isEven ? held.length : 0)
  // Six pieces over three sizes give 2 each; seven would give a fraction and no result.
  const each = (readNumber(all) ?? 0) / parts
  if (parts < 2 || !Number.isInteger(each)) return undefined
  // If the page has as many sizes as were said, they are listed: "灰色S、M、L各2件". If not, the words
  // are kept: "灰色三个码各2件". Without a stated number the parts come from the page itself, so the list
  // is used and the missing number never gets into the text.
  const names = held.length === parts ? held.join('、') : `${number}个${axis}`
  return `${name}${names}各${each}${unit}`
}

const THAT = new RegExp(
  `^[那这][个款件条](?=(?:进价|按|是|算|要)*${NUMBER}(?:块钱?|元)?(?:进的|拿的)?$)`,
)
/** "还有个背心裙，焦糖S，一条", then "那个七十五" */
function nameThat(text: string, page: Page, before: string): string | undefined {
  // With a single line there is nothing to tell apart, so "那个" needs at least two.
  if (!THAT.test(text) || linesOf(page).length < 2) return undefined
  // A line counts as mentioned if its number, or the last three characters of its name, occurred
  // in what was said before. The short ending lets a long product name match the brief way it is
  // spoken of.
  const named = linesOf(page).filter((line) => {
    const { number, name } = readLabel(line)
    return (number && before.includes(number)) || before.includes(name.slice(-3))
  })
  // Two lines that both fit leave "那个" unclear, and then nothing is replaced.
  const [only, another] = named
  return only && !another ? text.replace(THAT, readLabel(only).number) : undefined
}

/** "每条便宜我五块，九十", of goods at 95: the second is what is left of it. */
const CHEAPER = new RegExp(
  `^(.*?)(?:每[件条个双套])?(?:便宜|优惠|让|降|减|少)了?我?们?(${NUMBER})(?:块钱?|元)?[，,](?:[就按是算]|现在)*(${NUMBER})(?:块钱?|元)?$`,
)
function priceLeft(text: string, page: Page): string | undefined {
  const [, ahead = '', less, left] = CHEAPER.exec(text) ?? []
  // The old price is rebuilt from both numbers: 5 off and 90 left make 95. Only if the lines cost
  // just that is the second number a new price, and the result is "进价九十".
  const before = (readNumber(less) ?? 0) + (readNumber(left) ?? 0)
  const isOfAll = linesOf(page).every(({ unitPrice }) => unitPrice === before)
  return left && isOfAll ? `${ahead}进价${left}` : undefined
}

/**
 * Whatever stands before the price must end in something other than a numeral, so that a number
 * isn't split and only its tail taken for the price.
 */
const PRICE = new RegExp(
  `^(.*?[^\\d一二两三四五六七八九十百千])?(${NUMBER})(?:块钱?|元)?(?:一${UNIT})?[进拿]$`,
)
/** "七十五进" */
function priceBought(text: string): string | undefined {
  return PRICE.test(text) ? `${text}的` : undefined
}

/** "剩的两件按一百一", where there are two */
const REST_PRICED = new RegExp(
  `^(?:剩下?|余下)的?(?:(${NUMBER})${UNIT})?(?=[都按算]*${NUMBER}(?!${UNIT}))`,
)
function priceRest(text: string, page: Page, before: string): string | undefined {
  const [said, count] = REST_PRICED.exec(text) ?? []
  // A count that was said must equal all pieces on the page, so that the price covers them all.
  // Without one there must be a single line, and either the wording of the price or a refusal or
  // return said just before has to show what "剩的" refers to.
  const isAll = count
    ? readNumber(count) === countPieces(linesOf(page))
    : linesOf(page).length === 1 &&
      (/(?:[进拿收]的?|一.)$/.test(text) || /[不没][要收]了?$|退(?:掉|回去?)?了?$/.test(before))
  // Only the words for the rest are cut away, so "剩的两件按一百一" leaves "按一百一".
  return said && isAll ? text.replace(said, '') : undefined
}

/** "卡其一样，也六条", where there are six */
const AS_MANY = new RegExp(`(?<=一样)[，,]也?是?(${NUMBER})${UNIT}$`)
function countAlike(text: string, page: Page): string | undefined {
  const [, count] = AS_MANY.exec(text) ?? []
  // The count is dropped only where it repeats what is held: "卡其一样，也六条" becomes "卡其一样" with six on
  // the page. Any other number would contradict "一样", and nothing is returned.
  return readNumber(count) === countPieces(linesOf(page)) ? text.replace(AS_MANY, '') : undefined
}

/** "S到XL，二三三二" */
const READ_OUT = /(?<=(?:[SML]|\d\d)码?)[，, ]([一二两三四五六七八九]{2,})$/i
/**
 * "S到XL，二三三二" becomes "S到XL分别是二、三、三、二". It takes two digits or more, since a single one would be
 * an ordinary count. Without a match the text comes back as it was, not undefined.
 */
function countReadOut(text: string): string | undefined {
  return text.replace(READ_OUT, (_all, digits) => `分别是${[...digits].join('、')}`)
}

/** "三十条，墨绿十条，焦糖二十": the unit that was said before, where all come to so many. */
const COUNTED = new RegExp(`(${NUMBER})(${UNIT})?(?=$|[，,])`, 'g')
function nameUnit(text: string): string | undefined {
  // The first number is taken as the total and the later ones as its parts.
  const [first, ...others] = [...text.matchAll(COUNTED)]
  const [, all, unit] = first ?? []
  const sum = others.reduce((pieces, [, count]) => pieces + (readNumber(count) ?? 0), 0)
  // Ten and twenty make thirty, so "焦糖二十" gets the 条 of the total. At least two parts are needed;
  // a lone second number equal to the first would prove little. Parts that already have a unit are
  // written anew with that of the total.
  return unit && others.length > 1 && sum === readNumber(all)
    ? text.replace(COUNTED, (_said, count) => count + unit)
    : undefined
}

/** "M减半", and "L翻倍" */
const TIMES =
  /^([^，,。\d]{0,6}?)的?(?:数量|[件条个]数)?(?:(翻[一个了]*[倍番])|减掉?一?半|砍一半)了?$/
function multiply(text: string, page: Page): string | undefined {
  const [said, name = '', twice] = TIMES.exec(text) ?? []
  const piles = pilesOf(page)
  // The new quantity is a single number, so it must belong to a single pile; a second match makes
  // the request unclear.
  const [pile, another] = name ? findPiles(name, piles, page) : piles
  const pieces = (pile?.quantity ?? 0) * (twice ? 2 : 1 / 2)
  // Half of six is 3 and gives "M改成3件", while half of three is 1.5 and gives nothing.
  return said && !another && pieces > 0 && Number.isInteger(pieces)
    ? `${name}改成${pieces}件`
    : undefined
}

/** "卡其来三件，码跟黑的一样" */
const SIZE_LIKE = /[，,](?:尺?码|码数|大小)[也都]?[跟和同]([^，,]{1,4}?)的?一样的?$/
function nameSize(text: string, page: Page): string | undefined {
  const [said, name = ''] = SIZE_LIKE.exec(text) ?? []
  // The size can only be copied if the goods compared with come in one size. If the black ones are
  // all M, "码跟黑的一样" becomes "M码".
  const [size, another] = new Set(findPiles(name, pilesOf(page), page).map((pile) => pile.size))
  return said && size && !another ? text.replace(said, `，${size}码`) : undefined
}

/** "杏色也来一份，不过XL不要": each of the other sizes, where only one colour stands there to be copied. */
const ALIKE_BUT =
  /^([^，,。\d]{1,4}?)的?[也都]*(?:来一[份套]|一样)[，,](?:不过|就是|但是?|只是)*(?:没有?|不要)?((?:\dX|X*)[SML]|\d\d)码?的?(?:不要|没有?[货来到]?|除外)?了?$/i
function copyOthers(text: string, page: Page): string | undefined {
  const [, name, left = ''] = ALIKE_BUT.exec(text) ?? []
  const piles = pilesOf(page)
  // The pattern ignores case, so the size said is put in capitals before it is compared with those
  // of the piles.
  const others = piles.filter(({ size }) => size !== left.toUpperCase())
  const isOfOne = new Set(piles.map(({ number, color }) => number + color)).size === 1
  // Exactly one pile must have the size left out, and something must remain. From M 2, L 3 and XL
  // 1, "杏色也来一份，不过XL不要" gives "杏色M码2件，杏色L码3件".
  return name && isOfOne && others.length === piles.length - 1 && others.length > 0
    ? others.map(({ size, quantity }) => `${name}${size}码${quantity}件`).join('，')
    : undefined
}

/** "再拿两件2XL的，一件墨绿一件焦糖" */
const MORE_OF_EACH = new RegExp(
  `^([^，,]*[再又还][^，,\\d]{1,2})(${NUMBER})(${UNIT})((?:\\dX|X*)[SML]|\\d\\d)码?的?[，,](${NUMBER})\\3([^，,\\d]{1,3}?)的?[，,、]?(${NUMBER})\\3([^，,\\d]{1,3}?)的?$`,
  'i',
)
/**
 * The size is said once and has to be repeated for both colours: "再拿一件墨绿2XL，一件焦糖2XL". The parts
 * must add up to the number said first. In the pattern \3 demands the same unit in all three
 * places, so a new group before it would need that number changed.
 */
function addOfEach(text: string): string | undefined {
  const [, more, all, unit, size, one, color, other, another] = MORE_OF_EACH.exec(text) ?? []
  const isSum = readNumber(all) === (readNumber(one) ?? 0) + (readNumber(other) ?? 0)
  return more && isSum
    ? `${more}${one}${unit}${color}${size}，${other}${unit}${another}${size}`
    : undefined
}

/** "雾蓝M退一条，换粉色M", and "卡其的2XL他给了三条" */
const SWAPPED = new RegExp(`^${NAME}退(${COUNT})[，,][换给来]成?(?!.*${COUNT})(?=[^，,]{1,5}$)`)
/**
 * "卡其的2XL他给了三条" becomes "卡其的2XL来三条". The count stays outside the match, which keeps its number and
 * unit as they were said.
 */
const GIVEN = new RegExp(`(?:[他她]们?|厂[里家])[给送发][来了]+(?=${COUNT}$)`)
/**
 * Some of these give a sentence the shape another pattern here takes: "一条L拉链是坏的，扣掉" turns into
 * "L有一条拉链是坏的，扣掉", which fits SOME_UNFIT. In the entry with 各 that word is moved: "两个颜色各还有两条"
 * becomes "两个颜色再各加两条".
 */
const SAYINGS: readonly Plainer[] = [
  [SWAPPED, '$1$2换成'],
  [GIVEN, '来'],
  // "坏了一个，实收四个"
  [new RegExp(`${FLAW}了(?=到了${COUNT}$)`), ''],
  // "刚才漏点了，两个颜色各还有两条", and "还漏了两条墨绿26的，加上"
  [new RegExp(`^(?:刚才)?我?[漏少][点数扫记算]了[，,](.*?)(各?)还有(${COUNT})$`), '$1再$2加$3'],
  [
    new RegExp(`^还?[漏少][点数扫记算]?了(${COUNT}[^，,]{1,6}?)的?[，,][补加添][上进]去?$`),
    '再加$1',
  ],
  // "一条L拉链是坏的，扣掉"
  [new RegExp(`^(${COUNT})((?:\\dX|X*)[SML]|\\d\\d)码?的?(?=${FLAW})`, 'i'), '$2有$1'],
  // "实际到货：S两件，M一件", "多发了一件，一起收下" and "雾蓝同上"
  [/^实际到货[：:，,]/, '实际'],
  [/[，,](?:一起|都|也|就)+收(?:下|了)+$/, ''],
  [/(?<=^[^，,\d]{1,4})同上$/, '也一样'],
  // "另一款不动"
  [/^(?:另外?|其[他它余]|剩下?)的?[一那]?[款个样种](?:不[动变改]|没变|照旧)$/, '就这些'],
]
const sayPlainly = (text: string) => replaceEach(text, SAYINGS)

/** "S两条，M四条，L没有": nobody has asked for it. */
const LAST_MISSING = new RegExp(
  `(?<=^[^每各手到]+${COUNT})[，,]([^，,\\d]{1,4}|\\d\\d码?)${MISSING}$`,
)
function passMissing(text: string, page: Page): string | undefined {
  const [, name = ''] = LAST_MISSING.exec(text) ?? []
  const isHeld = findPiles(name, pilesOf(page), page).length > 0
  // Only a colour or a size that isn't on the page is cut off, which leaves "S两条，M四条". If it is
  // held, its absence is a real change and must not be swallowed.
  return SPEC.test(name) && !isHeld ? text.replace(LAST_MISSING, '') : undefined
}

/**
 * TOLD_AND_HELD uses this twice, first in a lookahead and then to consume it, so it must stay free
 * of capturing groups.
 */
const RECEIVED =
  '(?:实际|其实|[到收]了|实[收到]|箱子?里|包里|[打拆]开|点下来|到手)[头面是来看一]*[只就才]?[有到是]?了?'
const TOLD_AND_HELD = new RegExp(
  `^${NAME}(?:(?:单子?上?|他|厂里)?[说写订开][的着]?是?${COUNT}|(?:有?一${UNIT})?[点扫数记]了?两[遍次回]|${FLAW}了${COUNT})[，,](?=${RECEIVED}${NUMBER})${RECEIVED}(${NUMBER})(${UNIT})?$`,
)
const RECEIVED_ONLY = new RegExp(`^[^，,。]*实收(${NUMBER})$`)
/** "单子上写十件，箱子里九件", and "格纹包有一个点了两遍，实收十四": pieces, and no money. */
function countReceived(text: string, page: Page): string | undefined {
  const [, received] = RECEIVED_ONLY.exec(text) ?? []
  // A bare number gets its unit only if it isn't above the pieces on the page; a larger one could
  // be an amount of money.
  if (received && (readNumber(received) ?? 0) <= countPieces(linesOf(page))) return `${text}件`
  const [, name = '', count, unit = '件'] = TOLD_AND_HELD.exec(text) ?? []
  // The number on the slip is passed over and the one received becomes the total: "单子上写十件，箱子里九件"
  // gives "一共九件". Without a unit 件 is used.
  return count && `${name}一共${count}${unit}`
}

const CHANGES = [
  countReceived,
  priceAnew,
  passMissing,
  sayPlainly,
  addOfEach,
  copyOthers,
  countReadOut,
  nameUnit,
  multiply,
  nameSize,
  leaveUnfit,
  leaveMissing,
  nameOnly,
  shareOut,
  nameThat,
  priceLeft,
  priceBought,
  countAlike,
  priceRest,
]
/**
 * None of the functions above checks what kind of page it gets. This wrapper does it for them all,
 * so call them through this list.
 */
export const TELL_DELIVERY = CHANGES.map(
  (change) => (text: string, page: Page, before: string) =>
    isPurchase(page) ? change(text, page, before) : undefined,
)
