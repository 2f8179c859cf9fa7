/** What is left to do where a clause ends: a word that still waits for another was never understood. */

import { isPurchase, isReturn, isTransfer } from '../page'
import { countPieces, heldCells } from '../plans/held'
import { findProduct, linesOf } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import type { GoodsPart, Group } from './parts'
import {
  addPart,
  clauseBefore,
  goodsNow,
  isDeed,
  isSaid,
  leaveOver,
  openGoods,
  type State,
  type Take,
  take,
} from './state'
import { addGroup, isSpec } from './takeGoods'

/** "电话不要了", and "橱窗里的不要": that is none of the goods that stand there, or nobody knows which. */
const BESIDE_GOODS =
  /电话|手机|号|钱|款$|单|名字|方式|便宜|优惠|零?整|仓库|橱窗|架|箱|店里|那边|[昨前]天|上[周次个]/
/**
 * One of these from the pause to the end of the sentence keeps "钱给了" from meaning paid in full, as
 * the amount may still come.
 */
const MONEY: readonly SpokenWord['kind'][] = ['number', 'yuan', 'count', 'percent']

/**
 * Runs at each pause, before the clause number goes up, and once more after the last word. The
 * order matters: the deed and what the goods share come first, then the waiting words get a last
 * chance to be used, and only what still waits after that is left over.
 */
export function endClause(state: State): void {
  const { waiting, clause } = state
  // "尺码也改一下，XL"
  const next = state.words.slice(state.at + 1).find((word) => isSaid(word) && word.kind !== 'deed')
  // Looks past the pause, because the axis that was named here gets its value only in what
  // follows.
  const isTold = isSpec(next) && waiting.has('axis')
  if (isTold && isDeed(state.deed, 'set', 'remove')) {
    take(state, 'axis')
    state.deed = undefined
    // Unlike the deed, this isn't reset where the clause ends, so the value behind the pause is
    // still read as a swap.
    state.isSwapping = true
    // No part has words in this clause, so without the mark the last step below would leave them
    // all over.
    state.understood.add(clause)
  }
  keepWanted(state)
  // Read only now, since the step above may have used the deed up; finishDeed would leave a "set"
  // over.
  const { deed } = state
  if (deed) finishDeed(deed, state)
  // Has to follow finishDeed: in "去掉26005和26006" the deed gives a group to the last goods, and
  // only then is there something to hand on to 26005.
  shareAmongGoods(state)
  if (state.isGivingAway) {
    const { groups } = goodsNow(state)
    // Only the last group is given away, and a price that was already said for it stays.
    for (const { prices } of groups.length > 0 ? groups.slice(-1) : [addGroup(state)]) {
      prices.price ??= { kind: 'set', value: 0 }
    }
    state.isGivingAway = false
  }
  // Collected once, after the deed is finished; parts that are added further down don't show in
  // it.
  const said = state.parts.flatMap(({ kind, clauses }) => (clauses.has(clause) ? [kind] : []))
  // "微信收的", and "先付一百定金"
  if (said.includes('method') || said.includes('settles')) take(state, 'settles')
  // "收九件": a purchase comes in.
  const isReceived = isPurchase(state.page) && said.includes('goods')
  if (isReceived && /^收了?$/.test(waiting.get('settles')?.text ?? '')) take(state, 'settles')
  // "红袖坊拿货"
  if (said.includes('partner') && /货$/.test(waiting.get('priceName')?.text ?? '')) {
    take(state, 'priceName')
  }
  // "剩下的一共三百二"
  if (state.waiting.has('rest') && clauseBefore(state).some(({ kind }) => kind === 'total')) {
    take(state, 'rest')
  }
  // "全部送到东街分店"
  const all = state.parts.findIndex((part) => {
    return part.kind === 'goods' && part.of?.kind === 'all' && part.groups.length === 0
  })
  const isOfShop = isTransfer(state.page) && said.includes('shop')
  // Without the check, an index of -1 would make splice drop the last part, whatever that is.
  if (isOfShop && all >= 0) state.parts.splice(all, 1)
  // "其他的送东街"
  if (said.includes('shop') || (said.includes('partner') && isReturn(state.page)))
    take(state, 'rest')
  // Taken out here so that it isn't left over, but made a part only at the end, when it is known
  // whether the clause did anything else.
  const save = take(state, 'save')
  if (isUnnamed(state)) take(state, 'cue')
  // "这件不要了"
  if (waiting.get('per')?.text.startsWith('这')) take(state, 'per')
  // "黑色M都要两件" says no more than without it.
  take(state, 'all')
  if (/^抹[零掉]$/.test(waiting.get('settles')?.text ?? '') && take(state, 'settles')) {
    addPart(state, { kind: 'reckoned', control: 'roundOff' })
  }
  // "钱给了", with no amount behind it
  const isPaid = /^(?:先?[付给收交转汇结][了过]|已经?[付给收交转汇结][了过]?)$/.test(
    waiting.get('settles')?.text ?? '',
  )
  // "付了一件的钱", of two
  const pieces = countPieces(linesOf(state.page))
  // Of two pieces on the page, "一件" is fewer than all, so the payment covers some of them only;
  // "两件" would still pass as all.
  const isOfSome = clauseBefore(state).some((word) => {
    return word.kind === 'count' && word.quantity < pieces
  })
  // Where one of these conditions fails, the word goes on waiting and is left over below.
  if (
    isPaid &&
    !isOfSome &&
    !state.words.slice(state.at).some(({ kind }) => MONEY.includes(kind))
  ) {
    take(state, 'settles')
    addPart(state, { kind: 'reckoned', control: 'payInFull' })
  }
  // "其余付了"
  const isSettled = state.parts.some(({ kind, clauses }) => {
    // Finds the parts that were added just above as well, so this can't move up.
    return kind === 'reckoned' && clauses.has(clause)
  })
  if (isSettled) take(state, 'rest')
  for (const word of waiting.values()) leaveOver(word, state)
  // Emptied before the next clause, or a word would find its partner across the pause.
  waiting.clear()
  // These hold for one clause only. The goods stay open, so that the next clause can go on about
  // them.
  state.deed = undefined
  state.isAdding = false
  state.saying = undefined
  const isTouched = () =>
    state.understood.has(clause) || state.parts.some(({ clauses }) => clauses.has(clause))
  // "给王姐开单，2001两件"
  if (save && !(isTouched() && save.text === '开单')) {
    // "开单" becomes a save only where the clause gave nothing else; any other word for saving does
    // so in either case.
    addPart(state, { kind: 'save', targetRef: save.targetRef })
  }
  // Asked again, as a save may have been added since. The last list of leftovers is that of this
  // clause.
  if (isTouched() || state.leftovers.at(-1)?.length) return
  // Nothing came of this clause and nothing was reported, so its words are left over rather than
  // lost. Deeds that merely name the kind of document are let go, and so is an empty clause, as
  // every() holds for no words.
  const rest = clauseBefore(state).filter(isSaid)
  // "入库，26052雾蓝28十二条"
  if (rest.every((word) => isDeed(word, 'buy', 'sell', 'count', 'send', 'giveBack'))) return
  for (const word of rest) leaveOver(word, state)
}

function isUnnamed({ waiting }: State): boolean {
  const cue = waiting.get('cue')
  return cue?.kind === 'cue' && cue.isUnnamed === true
}

/** "套头衫和衬衫都打八折", and "去掉26005和26006": what is said of the last is meant for all that have nothing else. */
function shareAmongGoods(state: State): void {
  const { parts, clause, page } = state
  const goods = parts.flatMap((part) => {
    return part.kind === 'goods' && part.clauses.has(clause) ? [part] : []
  })
  const [group, another] = goods.at(-1)?.groups ?? []
  // A count belongs to the goods that it was said of and isn't shared, and of two groups nobody
  // knows which one is meant.
  if (!group || another || group.count) return
  const others = goods.filter(({ groups }) => groups.length === 0)
  if (group.specs.length > 0) {
    // "包和灰裙子不要了"
    const isGone = group.deed === 'remove'
    // The bag gets the removal without the grey, so it goes as a whole. It needs a copy, because
    // the skirt keeps its colour.
    for (const { groups } of isGone ? others : []) groups.push({ ...group, specs: [] })
    return
  }
  if (others.length > 0 && isOfAllTogether(group, clauseBefore(state))) {
    // "包和裙子一起两百" is the price of neither.
    const { total: yuan } = group
    const lines = linesOf(page)
    const amounts = clauseBefore(state).filter(({ kind }) => kind === 'number' || kind === 'yuan')
    // A total fits if the page is still empty or has as many lines as goods were named. With two
    // goods named and three lines there, "两百" can't be the total of the document, and the amount
    // is left over.
    const isWhole = lines.length === 0 || lines.length === goods.length
    if (yuan === undefined || !isWhole) {
      for (const amount of amounts) leaveOver(amount, state)
      return
    }
    // On an empty page the goods still have to come in, so only the group with the total goes.
    // Where they stand already, they were named just for the total, and their parts go altogether.
    if (lines.length === 0) goods.at(-1)?.groups.pop()
    else for (const part of goods) parts.splice(parts.indexOf(part), 1)
    // What follows mustn't be added to goods whose part may just have been removed.
    state.goods = undefined
    addPart(state, { kind: 'settles', what: 'total', yuan })
    return
  }
  // All of them get the same object, so a later change to it holds for each. setPrice goes over a
  // Set of groups and therefore changes a shared one once.
  for (const { groups } of others) groups.push(group)
}

/** An amount, and nobody said that it is that of each. */
function isOfAllTogether({ total, prices }: Group, clause: readonly SpokenWord[]): boolean {
  const { price } = prices
  const isEach = clause.some(({ kind }) => kind === 'all' || kind === 'each' || kind === 'per')
  // A percentage can be handed on as it is, and zero shared among several is still zero; only
  // other amounts in yuan leave it open whether they are for each or for all.
  const isYuan = price?.kind === 'delta' || (price?.kind === 'set' && price.value > 0)
  return total !== undefined || (isYuan && !isEach)
}

/** A colour or size that would have become another, as the one before it does. */
function isBareNext({ deed, specs, count, to, prices }: Group, { goods }: State): boolean {
  const isBare = !count && !to && specs.length > 0 && Object.keys(prices).length === 0
  // A single group has none before it whose deed it could have taken over.
  return isBare && deed === 'set' && (goods?.groups.length ?? 0) > 1
}

/** "黑的要，灰的不要": what stands there and is wanted stays as it is. */
function keepWanted(state: State): void {
  const { goods, clause, page, words } = state
  const said = clauseBefore(state).filter(isSaid)
  const isWanted = [said[0], said.at(-1)].some((word) => word?.text.startsWith('要'))
  // Searched in the whole sentence, ahead as well: it takes a refusal somewhere to make "要" mean
  // that goods stay.
  const isOther = words.some((word) => isDeed(word, 'remove'))
  if (!isWanted || !isOther || !goods?.clauses.has(clause)) return
  // Reversed, so the first is the last group and the second the one before it.
  const [group, another] = goods.groups.slice(-2).reverse()
  const lines = goods.of?.kind === 'product' ? findProduct(goods.of, page) : linesOf(page)
  const held = lines.flatMap((line) => heldCells(line, group?.specs ?? []))
  // What isn't on the page can't stay there, and a count or a second group says more than that
  // things stay as they are.
  if (lines.length === 0 || (group && (group.count || held.length === 0 || another))) return
  if (group) group.says ??= 'enough'
  else addGroup(state).says = 'enough'
}

/**
 * Named goods of which nothing was said but that they stay: no count, total, colour, size, price
 * or removal. Having no group at all counts as well.
 */
function isKept({ of, groups: [group, another] }: GoodsPart): boolean {
  const isBare = !group || (!group.count && !group.total && group.specs.length === 0)
  const isPriced = Object.keys(group?.prices ?? {}).length > 0
  return of?.kind === 'product' && isBare && !isPriced && !another && group?.deed !== 'remove'
}

/**
 * A deed that follows such goods can only be about them as a whole, as no colour, size or count
 * was said yet.
 */
function isNamedOnly({ of, groups }: GoodsPart): boolean {
  return of?.kind === 'product' && groups.length === 0
}

/** "裤子她再看看" */
function isUndecided({ of, groups: [group, another] }: GoodsPart): boolean {
  const isBare = group?.says === 'enough' && !group.count && group.specs.length === 0
  return of?.kind === 'product' && isBare && !another && Object.keys(group.prices).length === 0
}

/** "去掉26005", "衬衫不要了", "全部恢复账面" */
const finishDeed: Take<'deed'> = (word, state) => {
  const { deed } = word
  // "26052雾蓝补货，28四条"
  if (deed === 'more' && /货$/.test(word.text) && state.goods?.clauses.has(state.clause)) return
  // Goods that were carried over from an earlier clause are open but not named here, and the
  // branches below treat the two differently.
  const isNamed = state.goods?.clauses.has(state.clause)
  // "再加帆布包"
  if (deed === 'more' && isNamed && state.goods?.of && state.goods.groups.length === 0) {
    addGroup(state)
    return
  }
  // "这两个颜色再补M码，各四件"
  const open = state.goods?.groups.at(-1)
  if (isNamed && open?.deed === 'add' && deed === 'more' && /^[再又].*补/.test(word.text)) {
    open.deed = 'more'
    return
  }
  // "只要百褶的"; but 只要包的钱 is about its price.
  const isOfMoney = clauseBefore(state).some(({ text }) => /[钱款价]/.test(text))
  if (deed === 'only' && isNamed && state.goods && isNamedOnly(state.goods) && !isOfMoney) {
    addGroup(state)
    return
  }
  // Any other deed that gets this far found nothing to act on.
  if (deed !== 'remove' && deed !== 'restore' && deed !== 'fill') return leaveOver(word, state)
  // "百褶的留着，另一条不要"
  if (!isNamed && deed === 'remove' && state.goods && state.waiting.has('rest')) {
    if (!isKept(state.goods)) return leaveOver(word, state)
    take(state, 'rest')
    // To drop the rest is to keep only these. The splice replaces the one group or, where there is
    // none, just puts this one in.
    goodsNow(state).groups.splice(0, 1, { deed: 'only', specs: [], prices: {} })
    return
  }
  // "先不盘了": of which goods, nobody said, and there are others.
  const isOfBooks = deed !== 'restore' || /账面/.test(word.text)
  if (!isNamed && !isOfBooks) return leaveOver(word, state)
  const isOfElse = clauseBefore(state).some(({ kind, text }) => {
    return kind === 'filler' && BESIDE_GOODS.test(text)
  })
  if (!isNamed && deed === 'remove' && isOfElse) return leaveOver(word, state)
  // "仓库还有一箱没点": what was counted stays.
  if (isNamed && deed === 'restore' && state.goods?.groups.at(-1)?.count) {
    return leaveOver(word, state)
  }
  // "白的没来，去掉"
  if (!isNamed && deed === 'remove' && state.goods?.groups.at(-1)?.deed === 'remove') {
    // The refusal only repeats what the group does already; marked as understood, its words aren't
    // left over.
    state.understood.add(state.clause)
    return
  }
  // "都不要了" may be about this sentence or the whole list.
  if (!isNamed && deed === 'remove' && state.waiting.has('all')) return leaveOver(word, state)
  // "两件小了，不要了"
  const last = state.goods?.of === undefined ? state.goods?.groups.at(-1) : undefined
  // "黑色L缺货，没来"
  const isOfNamed = last?.deed === 'add' && last.specs.length > 0
  const isOfSome = !isNamed && deed === 'remove' && (last?.count !== undefined || isOfNamed)
  // Goods that are only to be added can be refused below. With "more" or another deed nobody knows
  // how much is taken back, so all clauses of these goods become doubtful.
  if (isOfSome && last?.deed !== 'add') {
    // "再加一件藏青的，哦她不要了"
    for (const clause of state.goods?.clauses ?? []) state.takenBack.add(clause)
    return leaveOver(word, state)
  }
  if (isOfSome) goodsNow(state)
  // "茶歇裙不合适，不要"
  else if (
    !isNamed &&
    deed === 'remove' &&
    state.goods &&
    (isNamedOnly(state.goods) || isUndecided(state.goods))
  )
    goodsNow(state)
  else if (!isNamed && deed === 'remove') state.goods = undefined
  else if (!isNamed) {
    // Only restoring and filling get here: no goods were named, so all are meant, and those of an
    // earlier clause are closed first.
    state.goods = undefined
    openGoods(state).of = { kind: 'all' }
  }
  // Read anew, since the goods may have been closed or opened above; without a group, the last
  // branch adds one.
  const group = state.goods?.groups.at(-1)
  // "灰的挺好，不退了"
  if (group && deed === 'remove' && group.says === 'enough') group.says = undefined
  // "两件不要了"
  const isOfAll = deed === 'remove' && (state.waiting.has('all') || word.text.startsWith('都'))
  if (group && isOfAll) group.isEach = true
  // "一件都不要了" leaves none.
  if (group?.count?.quantity === 1 && isOfAll) group.count = undefined
  // "两件不要了" still has its count, so "add" becomes "less" and two go. "一件都不要了" has just lost its
  // count of one, so the next branch makes it a removal of everything.
  if (group?.count && deed === 'remove' && group.deed === 'add') group.deed = 'less'
  else if (group && !group.count && group.deed === 'add') group.deed = deed
  // "要L，M不要"
  else if (group && isNamed && deed === 'remove' && isBareNext(group, state)) group.deed = deed
  else addGroup(state).isEach = isOfAll
}
