/** Questions as shopkeepers ask them, answered from the books of the demo shop. */

import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { SYSTEM_ROLE_PERMISSIONS } from '@corvane/shared/records'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Caller } from '../../../accounts/caller'
import { createDemoShop } from '../../../seeds/demoShop'
import { openTestDatabase, type TestDatabase } from '../../../sync/testDatabase'
import { rulesModel } from '../../models/rules'
import { openBooks } from '../../openBooks'

/**
 * The seed and the questions share this one moment, so "昨天" is 17 July on each run and the figures
 * below can be written out. The offset is part of the text, so the zone of the machine doesn't
 * shift it. Some rows need the day itself: "这个月20号" runs from the 20th, its end is cut to the
 * 18th, and a period that ends before it starts is answered with "还没到".
 */
const NOW = Date.parse('2026-07-18T15:30:00+08:00')

/**
 * One database serves all the tests, and some of them change its rows. They stand after the two
 * tables of questions, whose figures are those of the fresh seed. A new test that changes rows
 * belongs below the tables, too, or has to put back what it changed.
 */
let server: TestDatabase
let folder: string
let tenantId: string
let askers: Readonly<Record<'owner' | 'manager' | 'clerk', Caller>>
// The order matters: the folder and database must be there for the seed, and signIn looks up its
// ids by the tenantId that the seed returns.
beforeAll(async () => {
  server = await openTestDatabase()
  folder = await mkdtemp(join(tmpdir(), 'corvane-'))
  tenantId = (await createDemoShop(server.database, folder, NOW)).tenantId
  const { manager, salesperson } = SYSTEM_ROLE_PERMISSIONS
  // The owner has both shops, the manager only 总店 and the clerk only 东街分店. The tables rely on
  // this: the same question gets figures for one asker and a refusal for another, and the shop
  // stands in the owner's titles but not in those of "店员业绩" or "今天销售" for the other two.
  askers = {
    owner: await signIn('林老板', { 总店: ['*'], 东街分店: ['*'] }),
    manager: await signIn('陈店长', { 总店: manager }),
    clerk: await signIn('小周', { 东街分店: salesperson }),
  }
})
afterAll(async () => {
  await server.close()
  // The folder has to go with all that is in it: without recursive, rm refuses a directory.
  await rm(folder, { recursive: true })
})

/** At work in the first of the shops. */
async function signIn(
  name: string,
  rights: Readonly<Record<string, readonly string[]>>,
): Promise<Caller> {
  // A table's name can't be a parameter of a query, so it is put into the text, and its type
  // allows just these two. The name looked for goes in as a parameter.
  const idIn = async (table: 'users' | 'shops', named: string) => {
    const rows = await server.database.query<{ readonly id: string }>(
      `select id from ${table} where tenant_id = $1 and name = $2`,
      [tenantId, named],
    )
    // A name without a row doesn't stop the set-up here. A misspelt name would show later, in what
    // the tests are told.
    return rows[0]?.id ?? ''
  }
  const permissionsByShop: Record<string, readonly string[]> = {}
  for (const [shop, permissions] of Object.entries(rights)) {
    // Awaited one by one, so that the shops are entered in the order in which they were given.
    permissionsByShop[await idIn('shops', shop)] = permissions
  }
  // Object.entries keeps the order of insertion for keys that aren't whole numbers, so this is the
  // shop named first in rights. That is why the owner's "昨天卖了多少", which names no shop, is answered
  // for 总店. Swapping the two shops in beforeAll would change most of the owner's titles.
  const [[shopId, permissions] = ['', []]] = Object.entries(permissionsByShop)
  const work = { tenantId, shopId, permissions, permissionsByShop }
  return { ...work, userId: await idIn('users', name), isSuperAdmin: false }
}

/**
 * Searched in the JSON of a card's payload. The match furthest to the left wins, whatever the
 * order of the names here: in {"value":12,"current":"¥5"} it is "¥5", as the 12 has no quotes and
 * is passed over. A card that gets a new text field under one of these names before its present
 * figure changes what the tests read.
 */
const FIRST_FIGURE =
  /"(?:value|current|summary|metric|净销售额|业绩额|净进货额|销量|退款|金额|收入|成本)":"([^"]*)"/

/** What is said to the last question, and of each card its title and first figure. */
function ask(asker: keyof typeof askers, ...questions: readonly string[]) {
  return askFor(FIRST_FIGURE, asker, ...questions)
}

/**
 * Plays a whole conversation and returns what was told in answer to its last question, in the
 * order of the events. The first group of the pattern is the figure taken from each card, so a
 * test can ask for another figure than the usual one.
 */
async function askFor(
  wanted: RegExp,
  asker: keyof typeof askers,
  ...questions: readonly string[]
): Promise<readonly string[]> {
  // Texts and cards go into one list, since their order is tested, too: "两个店一共昨天卖了多少" has the
  // remark first, and then a card for each shop.
  const told: string[] = []
  const { tools, close } = openBooks(server.database, askers[asker], (event) => {
    if (event.type === 'text') told.push(event.delta)
    if (event.type !== 'card') return
    // A payload without a match still gives its title, followed by a space, which the expected
    // text would then need as well.
    const figure = wanted.exec(JSON.stringify(event.card.payload))?.[1] ?? ''
    told.push(`${event.card.title} ${figure}`)
  })
  // An assistant's turn stands before each question, and reads like a whole question itself, with
  // its own what and when. Were it counted among the questions, it would cut off those before it:
  // "上个月呢" would no longer be of 小周.
  const turns = questions.flatMap((text) => [
    { role: 'assistant', text: '昨天销售' } as const,
    { role: 'user', text } as const,
  ])
  // Nothing here aborts: the signal is there because an answer takes one.
  const { signal } = new AbortController()
  await rulesModel.answer({ turns, now: new Date(NOW), signal }, tools)
  await close()
  // Cuts the list of what can be asked, with the full stop before it, so that the rows needn't
  // repeat it: "没听懂“客流”。可以问销售额…" becomes "没听懂“客流”".
  return told.map((each) => each.replace(/。可以问.*/, ''))
}

// Each row is an asker, a single question, and all that is told, one entry for each text or card.
// The titles show how the question was read. In "总店26011 7月15号销售" a space parts the number from
// the day, because two digits would otherwise meet there; "26011L" needs none.
it.each<[keyof typeof askers, question: string, ...told: string[]]>([
  ['owner', '东街分店昨天卖了多少', '东街分店昨天销售 ¥5,915'],
  ['owner', '东街昨天卖了多少', '东街分店昨天销售 ¥5,915'],
  ['owner', '总店昨天卖了多少', '总店昨天销售 ¥7,526.5'],
  ['owner', '裤子昨天卖了几条', '总店裤子昨天销售 ¥1,115.41'],
  ['owner', '赵丽上周买了多少', '总店赵丽上周销售 ¥617'],
  ['owner', '今天下午卖了多少', '账上只记到哪一天，没有几点，请按天问。'],
  ['owner', '今天销售', '总店今天销售 ¥2,095'],
  ['owner', '上周六卖了多少', '总店上周六销售 ¥5,942'],
  ['owner', '这个季度卖了多少', '总店本季度销售 ¥130,925.75'],
  ['owner', '本月营业额怎么样', '总店本月销售 ¥130,925.75'],
  ['owner', '比上个月怎么样', '总店本月销售 ¥130,925.75'],
  ['owner', '昨天和今天卖了多少', '请一次问一段时间。'],
  ['owner', '总店和东街分店今天卖了多少', '请一次问一家店。'],
  ['owner', '26011卖了多少', '总店26011近30天销售 ¥599.01'],
  ['owner', '今天卖了多少件黑色M的26011', '总店黑色M26011今天销售 ¥0'],
  ['owner', '陈店长本月卖了多少', '总店陈店长本月销售 ¥65,829.75'],
  ['owner', '会员赵丽买过什么', '总店赵丽近30天卖出的商品 ¥218'],
  ['owner', '衬衫本月卖得最好的是哪款', '总店衬衫本月畅销款 ¥792'],
  ['owner', '本月销量前十', '总店本月畅销款 ¥4,464.13'],
  ['owner', '裤子和裙子今天卖了多少', '请一样一样地问。'],
  ['owner', '裙子裤子今天卖了多少', '请一样一样地问。'],
  ['owner', '外套大衣本月卖了多少', '总店外套大衣本月销售 ¥4,658.36'],
  ['owner', '26011 15号卖了几件', '总店26011 7月15号销售 ¥0'],
  ['owner', '这个月20号卖了多少', '本月20号还没到。'],
  ['owner', '26011L码还有几件', '总店26011L库存 共 10 件'],
  ['owner', '黑色卖得好还是白色', '比较几样东西，请一样一样地问。'],
  ['owner', '哪个客户买得最多', '总店近30天买得最多的客户 ¥12,851'],
  ['owner', '买得最多的是谁', '总店近30天买得最多的客户 ¥12,851'],
  ['owner', '是谁卖得最多', '总店近30天各店员业绩额 ¥105,798.5'],
  ['owner', '卖得最多的是谁', '总店近30天各店员业绩额 ¥105,798.5'],
  ['owner', '哪个客户退货最多', '没听懂“哪个客户退货最多”问的是什么'],
  ['owner', '店员业绩', '总店近30天各店员业绩额 ¥105,798.5'],
  [
    'owner',
    '最近30天销售趋势',
    '总店近30天销售趋势 净销售额合计 ¥204,089.5',
    '最高的是 2026-07-07，净销售额 ¥12,422。',
  ],
  [
    'owner',
    '每月销售',
    '总店近365天销售趋势 净销售额合计 ¥637,951',
    '最高的是 2026-05，净销售额 ¥216,218。',
  ],
  ['owner', '本月退货', '总店本月退回的商品 ¥219', '共 6 件。'],
  ['owner', '哪些货滞销', '总店近30天卖得最少的库存 0'],
  ['owner', '裤子滞销款', '总店裤子近30天卖得最少的库存 1'],
  ['owner', '哪些快没货了', '总店近30天好卖、库存不到销量一半的商品 22'],
  ['owner', '库存还有多少', '总店各分类库存 共 10,221 件'],
  ['owner', '连衣裙库存', '总店连衣裙各分类库存 共 2,062 件'],
  ['owner', '26011黑色还有几件', '总店26011黑色库存 共 19 件'],
  ['owner', '26011红色还有几件', '总店26011酒红库存 共 17 件'],
  ['owner', '绿色连衣裙还有几件', '总店墨绿、豆绿连衣裙各分类库存 共 339 件'],
  ['owner', '15号绿色畅销款', '总店墨绿、豆绿7月15号畅销款 ¥259'],
  ['owner', '圆领T恤还有几件', '总店圆领T恤库存 共 789 件，只画最多的 30 种'],
  ['owner', '简约阔腿裤还有几条', '总店简约 阔腿裤库存 共 82 件，只画最多的 30 种'],
  ['owner', '阔腿裤和直筒裤卖了几条', '总店阔腿裤直筒裤近30天销售 ¥13,935.28'],
  ['owner', '26011圆领T恤还有几件', '总店26011 圆领T恤库存 共 63 件'],
  ['owner', '26011有没有货', '总店26011库存 共 63 件'],
  ['owner', '今天裙子卖了几条', '总店裙今天销售 ¥662.4'],
  ['owner', '今天t恤卖了几件', '总店T恤今天销售 ¥305'],
  ['owner', '2601还有多少', '有多款商品的货号含“2601”，请说全。'],
  ['owner', '26002 28码还有几条', '总店26002 28库存 共 5 件'],
  ['owner', '裤子28码还有几条', '总店裤子28各分类库存 共 316 件'],
  ['owner', '26011 L码还有几件', '总店26011L库存 共 10 件'],
  ['owner', '库存金额', '没听懂“库存金额”问的是什么'],
  ['owner', '26999还有多少', '没有货号“26999”的商品。'],
  ['owner', '昨天的库存', '库存只有现在的，没有昨天的。'],
  ['owner', '本月毛利', '总店本月毛利 ¥130,925.75'],
  ['owner', '裤子的毛利', '总店裤子近30天毛利 ¥30,045.6'],
  ['owner', '26011的进价', '总店26011近30天售出商品的成本 8'],
  ['owner', '上个月净利润', '总店上月净利润 ¥92,273.95'],
  ['owner', '本月付了供应商多少钱', '总店本月付款共 ¥109,660 ¥17,715'],
  ['owner', '本月付了多少货款', '总店本月付款共 ¥109,660 ¥17,715'],
  ['owner', '本月货款付了多少', '总店本月付款共 ¥109,660 ¥17,715'],
  ['owner', '还欠多少货款', '欠供应商的钱：总店 7 位，共 ¥36,621'],
  ['owner', '衣语女装本月付了多少货款', '总店衣语女装本月收支 ¥1,076'],
  ['owner', '本月买了多少货', '没听懂“本月买了多少货”问的是什么'],
  ['owner', '小周上个月业绩怎么样', '总店小周上月销售 ¥0', '东街分店小周上月销售 ¥89,499'],
  ['owner', '衣语本月买了多少', '总店衣语女装本月销售 ¥5,543.75'],
  ['owner', '本月费用', '总店本月费用共 ¥137.1 ¥81.1'],
  ['owner', '本月花了多少钱', '总店本月支出共 ¥109,797.1 ¥17,715'],
  ['owner', '微信今天收了多少', '总店微信今天收支 ¥875'],
  ['owner', '收了多少现金', '总店现金今天收支 ¥823'],
  ['owner', '今天现金多少', '总店现金今天收支 ¥823'],
  ['owner', '今天收了多少钱', '总店今天收支 ¥875'],
  ['owner', '今天收了多少货款', '总店今天收支 ¥875'],
  ['owner', '今天收了多少货', '总店今天进货 ¥9,392'],
  ['owner', '昨天还款多少', '没听懂“昨天还款多少”问的是什么'],
  ['owner', '上月进货', '总店上月进货 ¥34,818'],
  ['owner', '锦绣制衣厂上月进货多少', '总店锦绣制衣厂上月进货 ¥14,277'],
  ['owner', '欠锦绣制衣厂多少', '欠供应商的钱：总店锦绣制衣厂 1 位，共 ¥3,700'],
  ['owner', '我们还欠供应商多少钱', '欠供应商的钱：总店 7 位，共 ¥36,621'],
  ['owner', '谁还欠款', '还没结清的客户：总店 12 位，共 ¥45,703.5'],
  ['owner', '我欠多少', '欠供应商的钱：总店 7 位，共 ¥36,621'],
  ['owner', '我欠谁的钱', '欠供应商的钱：总店 7 位，共 ¥36,621'],
  ['owner', '锦绣制衣厂欠我多少', '没听懂“锦绣制衣厂欠我多少”问的是什么'],
  ['owner', '谁还欠着钱', '还没结清的客户：总店 12 位，共 ¥45,703.5'],
  ['owner', '谁欠得最多', '还没结清的客户：总店 12 位，共 ¥45,703.5'],
  ['owner', '小雅服饰总共买了多少', '总店小雅服饰至今销售 ¥17,994.75'],
  ['owner', '今天总共卖了多少', '总店今天销售 ¥2,095'],
  ['owner', '总共有多少库存', '总店各分类库存 共 10,221 件'],
  [
    'owner',
    '今天赊了多少',
    '还没结清的客户：总店 12 位，共 ¥45,703.5',
    '欠款是到现在一共的，不只是今天的。',
  ],
  ['owner', '本月欠款', '客户欠款只有现在的，没有本月的。'],
  ['owner', '衣语女装付了多少', '总店衣语女装近30天收支 ¥1,076'],
  ['owner', '今天微信卖了多少', '销售额不能只看“微信”的，请换个问法。'],
  ['owner', '赵丽欠多少', '总店赵丽：目前没有客户欠款。'],
  ['owner', '她欠多少', '没听懂“她”'],
  ['owner', '店员业绩里连衣裙卖了多少', '店员业绩不能只看“连衣裙”的，请换个问法。'],
  ['owner', '今天有多少客户', '没听懂“今天有多少客户”问的是什么'],
  ['owner', '26011卖多少钱', '没听懂“26011卖多少钱”问的是什么'],
  ['owner', '今天怎么样', '总店今天销售 ¥2,095'],
  ['owner', '今天生意好吗', '总店今天销售 ¥2,095'],
  ['owner', '26011好卖吗', '总店26011近30天销售 ¥599.01'],
  ['owner', '哪个店卖得好', '没听懂“店”'],
  [
    'owner',
    '两个店一共昨天卖了多少',
    '各店分开算，没有合计。',
    '总店昨天销售 ¥7,526.5',
    '东街分店昨天销售 ¥5,915',
  ],
  ['manager', '所有门店昨天销售', '各店分开算，没有合计。', '总店昨天销售 ¥7,526.5'],
  ['owner', '平均客单价多少', '没听懂“平均客单价多少”问的是什么'],
  ['owner', '今天客流多少', '没听懂“客流”'],
  ['owner', '明天天气', '没听懂“明天天气”'],
  ['owner', '新客户有几个', '没听懂“新”'],
  ['manager', '东街分店昨天卖了多少', '您没有“东街分店”的权限，请联系管理员开通。'],
  [
    'manager',
    '本月毛利',
    '毛利不在您的权限内。您没有「敏感数据 / 价格权限 / 利润」权限，请联系管理员开通。',
  ],
  ['manager', '店员业绩', '近30天各店员业绩额 ¥105,798.5'],
  ['clerk', '今天销售', '今天销售 ¥1,550', '只算您自己开的单。'],
  ['clerk', '总店今天卖了多少', '您没有“总店”的权限，请联系管理员开通。'],
  ['clerk', '26011还有几件', '26011库存 共 22 件'],
])('%s asks: %s', async (asker, question, ...told) => {
  // The whole list is compared, so a card too many, or in another place, fails as well as a wrong
  // figure.
  expect(await ask(asker, question)).toEqual(told)
})

// Each row starts with a question that says everything, followed by a conversation whose last
// question should mean the same. "一共卖了多少", after "裤子昨天卖了几条", asks the same notion again, so the
// category is freed and the day stays. "一共赚了多少" brings another notion, so just a colour, size or
// way to pay would be freed, and the trousers stay.
it.each([
  ['小周上个月卖了多少', '小周这个月卖了多少', '上个月呢'],
  ['小周上个月卖了多少', '小周这个月卖了多少', '昨天呢？', '上个月多少'],
  ['昨天卖了多少', '今天下午卖了多少', '昨天呢'],
  ['东街分店昨天卖了多少', '总店昨天卖了多少', '东街分店呢'],
  ['小雅服饰总共买了多少', '小雅服饰上个月买了多少', '总共呢'],
  ['裤子昨天的毛利', '裤子昨天卖了几条', '毛利呢'],
  ['26011黑色还有几件', '26011黄色还有几件', '黑色'],
  ['26011还有多少', '26999黑色还有多少', '26011呢'],
  ['裤子昨天卖了几条', '赵丽本月买了多少', '裤子昨天卖了几条呢'],
  ['今天怎么样', '小周这个月卖了多少', '今天怎么样'],
  ['本月毛利', '本月毛利呢'],
  ['衣语女装上个月买了多少', '衣语女装欠多少', '上个月买了多少'],
  ['锦绣制衣厂上个月付了多少', '欠锦绣制衣厂多少', '上个月付了多少'],
  ['赵丽上个月买了多少', '衣语女装上个月买了多少', '赵丽买了多少'],
  ['赵丽买过什么', '赵丽欠多少', '买过什么'],
  ['本月付了多少', '26011还有几件', '本月付了多少'],
  ['本月付了多少货款', '衣语女装欠多少', '本月付了多少货款'],
  ['本月退了多少货', '今天收了多少现金', '本月退了多少货'],
  ['本月退了多少货', '今天客流多少', '本月退了多少货'],
  ['衣语女装本月退了多少', '衣语女装欠多少', '本月退了多少'],
  ['两个店昨天卖了多少', '昨天卖了多少', '所有门店'],
  ['昨天赚了多少', '昨天卖了多少', '赚了多少'],
  ['昨天谁卖得最多', '陈店长昨天卖了多少', '谁卖得最多'],
  ['裤子昨天哪款卖得最好', '裤子昨天卖了几条', '哪款卖得最好'],
  ['26011卖了几件', '26011还有几件', '卖了几件'],
  ['26011还有几件', '26011昨天卖了多少', '还有几件'],
  ['库存', '赵丽昨天买了多少', '有多少库存'],
  ['欠锦绣制衣厂多少', '锦绣制衣厂上个月付了多少', '还欠多少'],
  ['衣语女装上个月买了多少', '衣语女装欠多少', '她上个月买了多少'],
  ['小周昨天卖了多少', '昨天谁卖得最多', '小周呢'],
  ['今天卖了多少', '今天收了多少现金', '卖了多少'],
  ['今天退了多少货', '今天卖了多少', '退了多少货'],
  ['昨天的毛利', '昨天卖了多少', '毛利是多少'],
  ['昨天开了几单', '昨天卖了多少', '开了几单'],
  ['微信昨天收了多少', '昨天卖了多少', '微信收了多少'],
  ['昨天付了多少货款', '赵丽昨天买了多少', '付了多少货款'],
  ['畅销款有哪些', '赵丽昨天买了多少', '畅销款有哪些'],
  ['现在卖了多少', '26011昨天卖了几件', '现在卖了多少'],
  ['26011还有几件', '26011昨天卖了几件', '现在还有几件'],
  ['客户一共欠多少', '衣语女装昨天买了多少', '客户一共欠多少'],
  ['26011黑色还有几件', '26011还有几件', '白色还有吗', '黑色还有几件'],
  ['26011雾蓝还有几件', '26011还有几件', '雾蓝还有吗'],
  ['26011黑色L码还有几件', '26011黑色还有几件', 'L码还有吗'],
  ['26011黑色L码还有几件', '26011黑色有没有M码', 'L码呢'],
  ['白色裤子还有几条', '26011还有几件', '白色裤子还有几条'],
  ['上个月15号卖了多少', '上个月卖了多少', '15号呢'],
  ['上个月16号卖了多少', '上个月15号卖了多少', '16号呢'],
  ['上周周三卖了多少', '上周卖了多少', '周三呢'],
  ['周三卖了多少', '上个月卖了多少', '周三呢'],
  ['去年六月卖了多少', '去年卖了多少', '六月呢'],
  ['六月卖了多少', '六月15号卖了多少', '六月呢'],
  ['今天卖了多少', '今天天气怎么样', '卖了多少'],
  ['张大妈欠多少', '张大妈买了多少', '欠多少'],
  ['赵丽欠多少', '张大妈欠多少', '赵丽呢'],
  ['昨天的毛利', '昨天卖了多少', '客流多少', '毛利呢'],
  ['昨天的毛利', '昨天下午卖了多少', '毛利多少'],
  ['裙子昨天卖了几条', '裤子昨天卖了几条', '不是我问的是裙子'],
  ['东街分店昨天卖了多少', '昨天卖了多少', '东街卖了多少'],
  ['昨天卖了多少', '裤子昨天卖了几条', '一共卖了多少'],
  ['谁欠钱', '衣语女装欠多少', '一共欠多少'],
  ['库存', '26011还有几件', '店里一共还有多少件'],
  ['26011黑色还有几件', '26011还有几件', '多少钱一件', '黑色还有吗'],
  ['4月卖了多少', '最近三个月卖了多少', '4月呢'],
  ['4月15号卖了多少', '最近三个月卖了多少', '4月15号呢'],
  ['26003还有几件', '26003灰色还有几件', '一共还有几件'],
  ['26003L码还有几件', '26003灰色L码还有几件', '所有颜色呢'],
  ['昨天收了多少', '昨天收了多少现金', '微信呢', '一共收了多少'],
  ['上个月收了多少现金', '昨天收了多少现金', '上个月一共呢'],
  ['裤子黑色昨天卖了几条', '裤子黑色昨天卖了几条', '一共多少钱'],
  ['两个店昨天收了多少现金', '昨天收了多少现金', '两个店一共多少'],
  ['上个月进货多少', '锦绣制衣厂上个月进货多少', '一共多少'],
  ['裤子昨天赚了多少', '裤子昨天卖了几条', '一共赚了多少'],
  ['26003卖了几件', '26003还有几件', '这款一共卖了几件'],
  ['26003上个月卖了几件', '26003还有几件', '上个月卖了几件'],
  ['昨天卖了几件', '赵丽上个月买了多少', '昨天卖了几件'],
  ['26006黑色还有几件', '26006昨天卖了几件', '黑色有吗'],
  ['昨天收了多少现金', '昨天卖了多少', '现金多少'],
  ['陈店长上个月卖了多少', '店员业绩', '陈店长呢', '上个月呢'],
  ['前天卖了多少', '昨天卖了多少', '那么前天呢'],
  ['衣语女装欠多少', '衣语女装买了多少', '上次买了什么', '欠多少'],
  ['昨天的毛利', '昨天卖了多少', '下午呢', '毛利多少'],
  ['我欠多少', '欠锦绣制衣厂多少', '一共欠多少'],
  ['赵丽欠多少', '赵丽买了多少', '一共欠多少'],
  ['26003还有几件', '26003灰色还有几件', '总共几件'],
  ['26003卖了几件', '26003灰色还有几件', '一共卖了几件'],
  ['昨天收了多少', '昨天卖了多少', '微信多少', '一共多少'],
  ['两个店昨天卖了多少', '东街昨天卖了多少', '一共卖了多少'],
  ['裤子昨天卖了几条', '昨天卖了多少', '裤子卖了几条'],
  ['陈店长上个月卖了多少', '上个月谁卖得最多', '陈店长卖了多少'],
  ['昨天卖了多少', '赵丽昨天买了多少', '卖了多少'],
  ['衣语女装本月微信付了多少', '衣语女装本月付了多少', '微信呢'],
  ['衣语女装上个月付了多少', '衣语女装欠多少', '上个月还了多少', '上个月付了多少'],
  ['衣语女装昨天买了多少', '衣语女装欠多少', '昨天买了吗'],
  ['衣语女装本月买了多少', '衣语女装上个月买了多少', '不是上个月是这个月'],
  ['昨天的毛利', '今天卖了多少', '不对昨天的毛利是多少'],
  ['昨天卖了多少', '今天卖了多少', '昨田呢', '昨天呢'],
  ['26011黑色还有几件', '26011啥颜色还有', '黑的几件'],
  ['15号卖了多少', '这周卖了多少', '15号呢'],
  ['我欠多少', '锦绣制衣厂上个月进货多少', '我欠多少'],
  ['我欠多少', '我一共欠多少钱'],
  ['我欠多少', '我现在欠多少钱'],
  ['我欠多少', '我们店到底还欠了多少'],
  ['我欠多少', '我还有多少没付'],
  ['谁欠钱', '告诉我欠多少'],
  ['今天卖了多少', '老板，今天卖了多少'],
  ['今天卖了多少', '今天卖了多少，老板'],
  ['今天卖了多少', '嗯，看下今天卖了多少，谢谢'],
  ['今天卖了多少', '帮我算一下咱们店今天到底卖了多少'],
  ['付给锦绣制衣厂多少', '给锦绣制衣厂付了多少'],
  ['衣语女装买了多少', '衣语女装拿了多少货'],
  ['衣语女装付了多少', '衣语女装给了多少钱'],
  ['谁欠钱', '谁没给钱'],
  ['谁欠钱', '还有谁没付钱'],
  ['今天卖了多少', '今天有几笔订单'],
])('%s is what is asked by: %s, %s', async (whole, ...questions) => {
  // Both sides are asked of the same books, so no figures are written here. This holds that the
  // two agree; what the right figures are is held by the table above.
  expect(await ask('owner', ...questions)).toEqual(await ask('owner', whole))
})

it('goods that came back are no further order', async () => {
  // The usual pattern would take the first figure of the card. This one wants the value that comes
  // directly after the label 单数, and digits alone.
  const told = await askFor(/"单数","value":"(\d+)"/, 'owner', '26165卖了多少')
  expect(told).toEqual(['总店26165近30天销售 1'])
})

// The figures have to follow the customer or supplier through a change of name: an answer that
// looked for the present name in older records would come out different.
it.each([
  ['customers', '衣语女装', '上个月买了多少'],
  ['customers', '衣语女装', '上个月付了多少'],
  ['suppliers', '锦绣制衣厂', '上个月进货多少'],
])('%s: %s has another name by now, and %s has the same answer', async (table, name, question) => {
  // Has to be a name that nobody in either table has. Renaming back goes by name, and would
  // otherwise take others along.
  const present = '老街坊'
  const told = await ask('owner', name + question)
  const rename = (from: string, to: string) =>
    server.database.query(`update ${table} set name = $2 where name = $1`, [from, to])
  await rename(name, present)
  const toldNow = await ask('owner', present + question)
  // Put back before the comparison, which throws when it fails: the next row asks by the old name
  // again.
  await rename(present, name)
  // The titles hold the name, so the old one is exchanged in what was told first: "总店衣语女装上月销售" is
  // expected as "总店老街坊上月销售".
  expect(toldNow).toEqual(told.map((each) => each.replace(name, present)))
})

it('a supplier who buys here, too, is still asked about as one whom the shop owes and pays', async () => {
  // Each is a conversation of its own. Together they reach the supplier by the verb before the
  // name, as in "欠锦绣制衣厂" and "付给锦绣制衣厂", by a part of the name, and by what was asked before: after
  // "欠晨曦服饰多少", which is of a supplier, "锦绣制衣厂呢" is of one, too.
  const questions = [
    ['欠锦绣制衣厂多少'],
    ['我还欠锦绣多少钱'],
    ['付给锦绣制衣厂多少'],
    ['锦绣制衣厂上月进货多少', '还欠多少'],
    ['我欠多少', '锦绣制衣厂呢'],
    ['欠晨曦服饰多少', '锦绣制衣厂呢'],
  ]
  // Promise.all keeps the order of the questions, whichever is answered first, so told[0] below is
  // the answer to "欠锦绣制衣厂多少".
  const askAll = () => Promise.all(questions.map((each) => ask('owner', ...each)))
  const told = await askAll()
  const rename = (from: string, to: string) =>
    server.database.query('update customers set name = $2 where name = $1', [from, to])
  // From here the name is on both lists, of customers and of suppliers, and the words of a
  // question have to decide which of them is meant.
  await rename('衣语女装', '锦绣制衣厂')
  expect(await askAll()).toEqual(told)
  // The role isn't taken over with the name but decided again for each question: 锦绣制衣厂 buys in the
  // first and is owed money in the second.
  expect(await ask('owner', '锦绣制衣厂买了多少', '我欠他多少')).toEqual(told[0])
  const owes = await ask('owner', '锦绣制衣厂欠我多少')
  // While the name was a supplier's alone, this same question wasn't understood, as the first
  // table has it. Now there is a customer who can owe the shop.
  expect(owes).toEqual(['还没结清的客户：总店锦绣制衣厂 1 位，共 ¥10,306.25'])
  expect(await ask('owner', '我欠锦绣制衣厂多少', '他欠我多少')).toEqual(owes)
  await rename('锦绣制衣厂', '衣语女装')
})

it('customers of one name are told of', async () => {
  const rename = (from: string, to: string) =>
    server.database.query('update customers set name = $2 where name = $1', [from, to])
  // There is a 李丽 already, so two customers share the name from here on. It isn't put back, and
  // the tests below name no customer.
  await rename('张芳', '李丽')
  // Looks for this one remark among all that is told, and leaves the figures open.
  expect(await ask('owner', '李丽买了多少')).toContain('有2位客户叫“李丽”，合在一起算。')
})

it('what went back to a customer was spent, as the reports have it', async () => {
  expect(await ask('owner', '今天支出')).toEqual(['总店今天支出共 ¥4,696 ¥4,696'])
  // One receipt of the owner's first shop, the latest with a positive amount, turns into 5 paid
  // back. The sum in the title then grows by 5, from ¥4,696 to ¥4,701, while the first figure of
  // the card stays as it was.
  await server.database.query(
    `update receipts set amount = -5 where id = (select id from receipts
       where tenant_id = $1 and shop_id = $2 and amount > 0 order by receipt_date desc limit 1)`,
    [tenantId, askers.owner.shopId],
  )
  expect(await ask('owner', '今天支出')).toEqual(['总店今天支出共 ¥4,701 ¥4,696'])
})

it('goods that have just come are no slow sellers', async () => {
  // Every product is now as new as the question itself, so none is left to be listed, though the
  // same question had a card in the first table. This isn't undone, so a test of slow sellers
  // can't follow it.
  await server.database.query('update products set created_at = $1', [NOW])
  expect(await ask('owner', '哪些货滞销')).toEqual(['总店近30天卖得最少的库存：没有记录。'])
})
