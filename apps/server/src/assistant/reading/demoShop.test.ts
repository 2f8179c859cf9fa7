/** Sentences as shopkeepers say them, read by the real planner with the names of the demo shop. */

import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buildScreenAgentStepsMessage } from '@corvane/shared/ai'
import { SYSTEM_ROLE_PERMISSIONS } from '@corvane/shared/records'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { Caller } from '../../accounts/caller'
import { createDemoShop } from '../../seeds/demoShop'
import { openTestDatabase, type TestDatabase } from '../../sync/testDatabase'
import type { ChatTurn } from '../model'
import { rulesModel } from '../models/rules'
import { openBooks } from '../openBooks'
import { planScreenAction } from '../screenAgent/planner'
import { planSentence } from './plans/planScreen'
import { SCREENS, tellStep } from './testScreens'
import { findShopWords } from './words/words'

/**
 * Checks what the assistant makes of spoken Chinese against one seeded test database. Sentences
 * for a screen go through `say`, which plans them and tells steps and questions as short strings;
 * questions about the books go through `ask`, which answers as one of three signed-in people and
 * tells the texts and cards. The tables hold the full list expected of each. `beforeAll` has to
 * fill `server`, `tenantId` and `askers` first, as the helpers read them. `NOW` is fixed for both
 * the seeding and the answers, so that 今天 or 上月 mean the same days on whatever date the tests run.
 */
const NOW = Date.parse('2026-07-18T15:30:00+08:00')

/**
 * One database serves all the tests below. That works because the planned steps are only told as
 * text here and not carried out, so a sale in one sentence does not change the stock that a later
 * question counts.
 */
let server: TestDatabase
let folder: string
let tenantId: string
/**
 * The keys are the first column of the question table further down; who asks decides which shops
 * and figures may be told.
 */
let askers: Readonly<Record<'owner' | 'manager' | 'clerk', Caller>>
// The order matters: the seeding needs the open database and the folder, and `signIn` looks people
// and shops up by `tenantId`, so it can run only when the seeding has returned one.
beforeAll(async () => {
  server = await openTestDatabase()
  folder = await mkdtemp(join(tmpdir(), 'corvane-'))
  // Seeding with `NOW` ties the records to the same clock that `ask` hands to the model. With
  // another moment here, the amounts expected for 昨天 or 本月 would no longer fit.
  tenantId = (await createDemoShop(server.database, folder, NOW)).tenantId
  // The rights of the manager and the clerk are the shared role definitions and not a copy, so a
  // change to those roles shows up in the answers and refusals expected below.
  const { manager, salesperson } = SYSTEM_ROLE_PERMISSIONS
  askers = {
    owner: await signIn('林老板', { 总店: ['*'], 东街分店: ['*'] }),
    manager: await signIn('陈店长', { 总店: manager }),
    clerk: await signIn('小周', { 东街分店: salesperson }),
  }
})
afterAll(async () => {
  await server.close()
  // `rm` refuses a directory unless it is told to be recursive.
  await rm(folder, { recursive: true })
})

/** At work in the first of the shops. */
async function signIn(
  name: string,
  rights: Readonly<Record<string, readonly string[]>>,
): Promise<Caller> {
  // A table name cannot be a bound parameter in SQL, so it is put into the text, and the union
  // type keeps it to two known words. The tenant and the name are bound as values.
  const idIn = async (table: 'users' | 'shops', named: string) => {
    const rows = await server.database.query<{ readonly id: string }>(
      `select id from ${table} where tenant_id = $1 and name = $2`,
      [tenantId, named],
    )
    // A name that is not in the demo shop gives an empty id and no error here. A misspelt shop or
    // person therefore shows up only later, as a wrong answer or refusal in the tests that use
    // this caller.
    return rows[0]?.id ?? ''
  }
  // The rights come in by shop name, as that reads well above, and are keyed anew by shop id for
  // the caller.
  const permissionsByShop: Record<string, readonly string[]> = {}
  for (const [shop, permissions] of Object.entries(rights)) {
    // The lookups are awaited one after the other, which keeps the shops in the order they were
    // written. For the owner 总店 goes in first, and the line that picks the current shop relies on
    // that.
    permissionsByShop[await idIn('shops', shop)] = permissions
  }
  // Takes the first pair as the current shop and its permissions. The default applies when
  // `rights` names no shop at all: then the caller has an empty shop id and no permissions, where
  // destructuring would otherwise throw.
  const [[shopId, permissions] = ['', []]] = Object.entries(permissionsByShop)
  const work = { tenantId, shopId, permissions, permissionsByShop }
  return { ...work, userId: await idIn('users', name), isSuperAdmin: false }
}

/** The steps, then the questions; of a question, what it is about. */
async function say(
  screen: keyof typeof SCREENS,
  text: string,
  history: readonly ChatTurn[] = [],
): Promise<readonly string[]> {
  // Bound to the demo tenant, so that product codes, colours, customers and suppliers in a
  // sentence are looked up among the names of this shop.
  const findWords = (said: string) => findShopWords(server.database, tenantId, said)
  const planner = { planScreen: planSentence }
  const action = await planScreenAction(planner, SCREENS[screen], text, { findWords, history })
  // Keeps only the first text between “ and ”, so the tables need not repeat the wording around
  // it. A question without such quotes is kept whole, as in 请您自己点保存.
  const asked = action.pending.map(({ question }) => /“([^”]*)”/.exec(question)?.[1] ?? question)
  // The mark `? ` keeps a question from passing for a step. Steps come first even where the
  // unclear words were said before the clear ones, so the tables do not show in which order the
  // two were spoken.
  return [...action.steps.map(tellStep), ...asked.map((about) => `? ${about}`)]
}

// Each row is a screen, then its sentences with all that must come of them. Amounts are expected
// worked out. 五件26020，灰色M三件，其余L leaves 5 - 3 = 2 for L; 十件六百五 is 650 / 10 = 65 each; 两件一百打八折 is
// 100 × 0.8 = 80, while 八折 without a price is told as the change, -20. For a purchase, 十盒五十，一盒十双
// is 10 × 10 = 100 pieces at 50 / 10 = 5. What can be read in two ways gives a question and no
// step: 两件一百 may be the price of each or of both.
describe.each<[keyof typeof SCREENS, readonly (readonly [said: string, ...outcome: string[]])[]]>([
  [
    'sale',
    [
      [
        '26012杏色S一件一百，焦糖M一件一百一',
        '26012 杏色 S 1 salePrice=100 焦糖 M 1 salePrice=110',
      ],
      ['两件26017，墨绿S和L', '26017 墨绿 S 1 墨绿 L 1'],
      ['五件26020，灰色M三件，其余L', '26020 灰色 M 3 灰色 L 2'],
      ['26021雾蓝28一条', '26021 雾蓝 28 1'],
      [
        '26025卡其M一件，给赵丽，支付宝',
        '26025 卡其 M 1',
        '赵丽',
        'settlement/paymentMethod/alipay',
        'settlement/payInFull',
      ],
      ['26025卡其M一件赵丽', '26025 卡其 M 1', '赵丽'],
      ['周艳拿两件26011黑色L，记账', '周艳', '26011 黑色 L 2', 'settlement/paidAmount=0'],
      ['26028藏青M有吗', '? 26028藏青M有吗'],
      ['26016酒红S一件，袋子要大的', '26016 酒红 S 1', '? 袋子要大的'],
      ['26016酒红S一件袋子要大的', '? 袋子要大的'],
      ['送货两件', '? 送货'],
      ['新款K950牛仔外套蓝色M两件单价二百', 'K950牛仔外套 forceNew=true salePrice=200 蓝色 M 2'],
      ['26011黑色M两件，不对，三件', '26011 黑色 M 3'],
      ['26011黑色M两件，客户王霞，酒红L一件', '26011 黑色 M 2 酒红 L 1', '王霞'],
      ['黑色M还有吗', '? 黑色M还有吗'],
      ['王芳和王静各两件26011', '? 一张单只能开给一位客户，请分开说'],
      ['26011黑M红L各一件', '26011 黑 M 1 酒红 L 1'],
      ['26011黑色M两件26012白色S一件', '26011 黑色 M 2', '26012 白色 S 1'],
      ['26011两件黑色M一件白色', '26011 黑色 M 2 白色 1'],
      ['两件26011黑色M三件26012白色S', '26011 黑色 M 2', '26012 白色 S 3'],
      ['26011和26012各一件', '26011 1', '26012 1'],
      ['圆领T恤黑色M两件', '圆领T恤 黑色 M 2'],
      ['法式雪纺衬衫墨绿M一件', '法式雪纺衬衫 墨绿 M 1'],
      ['外套两件单价八十', '外套 2 salePrice=80'],
      ['外套两件八十', '? 80元，每件还是一共？'],
      ['26011外套两件', '? 26011外套'],
      ['26011黑色M两件一百一件', '26011 salePrice=100 黑色 M 2'],
      ['26011黑色M两件，一共两百', '26011 salePrice=100 黑色 M 2'],
      [
        '26011黑色M一件八折',
        '26011 黑色 M 1',
        'configureProductLine targetIdentity=26011 role=saleDeal 黑色 M value=-20',
      ],
      ['26011黑色M两件便宜十块', '? 便宜十块'],
      ['26011黑色M两件，便宜十块', '26011 黑色 M 2', 'settlement/discount=10'],
      ['26011黑色M一件，白色M一件，都一百', '26011 salePrice=100 黑色 M 1 白色 M 1'],
      ['26011黑色M一件，26012白色S一件，八十', '26011 黑色 M 1', '26012 白色 S 1', '? 八十'],
      ['26011黑色M八十两件', '? 两件'],
      ['26011黑色M两件三件', '? 三件'],
      ['26011黑色M两件，送一双袜子', '26011 黑色 M 2', '? 送'],
      ['26011黑色M两件运费十块', '? 运费十块'],
      ['26011黑色M两件，备注周五来取', '26011 黑色 M 2', 'document/remark=周五来取'],
      ['客户李四，26011黑色M一件，实收一百', '李四', '26011 黑色 M 1', 'settlement/paidAmount=100'],
      [
        '张姐拿26011黑色M一件，微信两百',
        '张姐',
        '26011 黑色 M 1',
        'settlement/paymentMethod/wechat',
        'settlement/paidAmount=200',
      ],
      ['13800001001，26011黑色M一件', 'phone=13800001001', '26011 黑色 M 1'],
      ['二六零一一黑色M两件', '26011 黑色 M 2'],
      ['26011黑色M 2件 80元', '26011 salePrice=80 黑色 M 2'],
      ['26011黑色M两件一百', '? 100元，每件还是一共？'],
      ['26011黑色M十件六百五', '26011 salePrice=65 黑色 M 10'],
      ['26011黑色M十件六十五', '26011 salePrice=65 黑色 M 10'],
      ['26011退一件', '? 退'],
      ['26011黑色M两件，不对，26012', '? 26011黑色M两件'],
      ['26011要快一点', '? 快一点'],
      ['日期改成昨天', 'document/businessDate=昨天'],
      ['今天天气不错', '? 天气不错'],
      ['保存', '? 请您自己点保存'],
      ['来两件26011吧，黑色的M码', '26011 黑色 M 2'],
      [
        '王霞要26011黑色S到L各一件，现金',
        '王霞',
        '26011 黑色 S 1 黑色 M 1 黑色 L 1',
        'settlement/paymentMethod/cash',
        'settlement/payInFull',
      ],
      ['26011黑色M一件一百二，白色M一件', '26011 黑色 M 1 salePrice=120 白色 M 1'],
      ['纯棉中筒袜两盒', '纯棉中筒袜 2'],
      ['26011黑色M两百件', '26011 黑色 M 200'],
      ['K950两件', 'K950 2'],
      ['26099白色M两件', '26099 白色 M 2'],
      ['26011黑色M半打', '26011 黑色 M 6'],
      ['26011黑色M两件26012', '26011 黑色 M 2', '? 26012'],
      ['客户王霞电话13800001001', '王霞 phone=13800001001'],
      ['26011黑色M两件，先付一百，剩下的欠着', '26011 黑色 M 2', 'settlement/paidAmount=100'],
      [
        '26011黑色M两件，微信一百现金五十',
        '26011 黑色 M 2',
        'settlement/paidAmount=150',
        '? 一张单只能记一种付款方式，请选一种',
      ],
      ['26020灰色M三件，其余L', '? 26020灰色M三件，其余L'],
      ['王霞，王娜，26011黑色M一件', '? 一张单只能开给一位客户，请分开说'],
      ['收一百', '? 还没有商品，请先说商品，再说金额'],
      ['抹零五块，欠着', 'settlement/discount=5', 'settlement/paidAmount=0'],
      ['26011黑色M两件一百打八折', '26011 salePrice=80 黑色 M 2'],
      ['26011黑色M一件，白色M一件一百，打九折', '26011 salePrice=90 黑色 M 1 白色 M 1'],
      [
        '26011黑色M一件一百二，26012白色S一件八十，都打九折',
        '26011 salePrice=108 黑色 M 1',
        '26012 salePrice=72 白色 S 1',
      ],
      [
        '26011黑色M一件，白色M一件，每件便宜五块',
        '26011 黑色 M 1 白色 M 1',
        'configureProductLine targetIdentity=26011 role=saleDeal 黑色 M value=-5 role=saleDeal 白色 M value=-5',
      ],
      ['26011黑色M一件便宜十块打九折', '? 打九折'],
      ['26011黑色M两件，白色S一件零元', '26011 黑色 M 2 白色 S 1 salePrice=0'],
      ['26011黑色M两件八十，一共一百五', '? 单价加起来不是150元，请再说一次'],
      [
        '26011黑色M两件八十，白色L三件九十，一共四百三',
        '26011 黑色 M 2 salePrice=80 白色 L 3 salePrice=90',
      ],
      ['26011黑色M两件打十折', '? 打十折'],
      ['26011黑色M两件打0.8折', '? 打0.8折'],
      ['26011黑色两件，M一件，L一件', '26011 黑色 M 1 黑色 L 1'],
      ['26011黑色三件，M一件，L一件', '? 一共3件，各个规格加起来不是，请再说一次'],
      ['黄老板拿26011M两件', '黄老板', '26011 M 2'],
      [
        '26011黑色M两件，再来两件26012，都八十',
        '26011 salePrice=80 黑色 M 2',
        '26012 2 salePrice=80',
      ],
      ['直筒裤28两条', '直筒裤 28 2'],
      ['袜子10一双', '? 10'],
      ['26145黑色28两条，29三条', '26145 黑色 28 2 黑色 29 3'],
      // No trousers that cost so much are sold for thirty.
      ['26145黑色28两条30一条', '26145 黑色 28 2 黑色 30 1'],
      ['中筒袜十盒，一双五块', '? 请说每盒多少钱'],
    ],
  ],
  [
    'listedSale',
    [
      ['去掉26005', 'cart/lines/b/delete'],
      [
        '26006九折，26005八折',
        'configureProductLine targetIdentity=26006 role=saleDeal value=-10',
        'configureProductLine targetIdentity=26005 role=saleDeal value=-20',
      ],
      ['去掉26006', 'cart/lines/a/delete'],
      ['衬衫不要了', 'cart/lines/b/delete'],
      [
        '26006一百五，26005八十',
        'configureProductLine targetIdentity=26006 role=saleDeal value=150',
        'configureProductLine targetIdentity=26005 role=saleDeal value=80',
      ],
      ['26006黑色L改成四件', 'configureProductLine targetIdentity=26006 黑色 L 4'],
      [
        '都打九折，微信收四百',
        'changeSalePrices operation=percent value=-10',
        'settlement/paymentMethod/wechat',
        'settlement/paidAmount=400',
      ],
      ['客户王娜，明天来取', '王娜'],
      [
        '26006黑色L不要了，加一件杏色L',
        'configureProductLine targetIdentity=26006 黑色 L 0',
        'attach=line 杏色 L 1',
      ],
      ['26006改成八十', '? 80件，还是80元？'],
      ['26006改成两件', '? 每个规格2件，还是合计2件？'],
      ['第一行便宜二十', 'changeSalePrices a operation=delta value=-20'],
      ['26007不要了', '? 26007'],
      ['打九折', 'changeSalePrices operation=percent value=-10'],
      ['套头衫便宜十块', 'configureProductLine role=saleDeal value=-10'],
      ['26005酒红M加两件', 'attach=line 酒红 M 2'],
      ['最后一行打八折', 'changeSalePrices b operation=percent value=-20'],
      ['第二行改成三件，备注急单', 'document/remark=急单', '? 每个规格3件，还是合计3件？'],
      ['都不要了', '? 不要了'],
      [
        '26005一盒十件，一盒六百',
        'configureProductLine targetIdentity=26005 role=saleDeal value=600 unitName=盒 ratio=10',
      ],
      ['第一行两件单价八十', '? 26006/气质格纹套头衫有多个规格，请说规格'],
      ['第一行再来一件白色M八十', 'attach=line salePrice=80 白色 M 1'],
      ['第一行白色M两件，黑色L一件，都八十', 'attach=line salePrice=80 白色 M 2 黑色 L 1'],
      ['第一行黑色L换成M', '? 请一个一个地改名'],
    ],
  ],
  [
    'purchase',
    [
      ['26031雾蓝S到L各四件，进价六十八', '26031 costPrice=68 雾蓝 S 4 雾蓝 M 4 雾蓝 L 4'],
      ['26031雾蓝S十件六十，粉色M五件六十二', '26031 雾蓝 S 10 costPrice=60 粉色 M 5 costPrice=62'],
      [
        'K960针织裙白色S、M各两件，进价四十，售价九十九',
        'K960针织裙 costPrice=40 retailPrice=99 白色 S 2 白色 M 2',
      ],
      [
        '26011黑色M十件进价三十，酒红L五件进价三十五',
        '26011 黑色 M 10 costPrice=30 酒红 L 5 costPrice=35',
      ],
      [
        '新款K961半身裙白色M三件成本五十卖一百二',
        'K961半身裙 forceNew=true costPrice=50 retailPrice=120 白色 M 3',
      ],
      [
        '26011黑色M十件，26012白色S五件，进价都是三十',
        '26011 costPrice=30 黑色 M 10',
        '26012 costPrice=30 白色 S 5',
      ],
      [
        '26011黑色M十件，26012白色S五件，进价三十',
        '26011 黑色 M 10',
        '26012 白色 S 5',
        '? 进价三十',
      ],
      ['26128五盒，一盒二十', '26128 costPrice=20 5'],
      ['K999袜子两箱，一箱二十四双，进价三块', 'K999袜子 costPrice=3 48'],
      ['26128十盒，一盒十双，一盒五十', '26128 costPrice=5 100'],
      ['26145黑色28-32各两条', '? -'],
      ['26128十盒五十，一盒十双', '26128 costPrice=5 100'],
      ['26011黑色M十件，进价一件三十', '26011 costPrice=30 黑色 M 10'],
      ['26011黑色M十件三十进价三十五', '? 26011黑色M十件三十进价三十五'],
      ['26011黑色M进价三十五十件', '? 五十件'],
      ['供应商锦绣制衣厂，26011黑色M十件', 'header/supplier', '26011 黑色 M 10'],
      [
        '26011黑色M十件，实付五百，日期改成前天',
        '26011 黑色 M 10',
        'document/businessDate=前天',
        'document/paidAmount=500',
      ],
      ['26011黑色M十件不含税', '? 不含税'],
      [
        '进货26011黑色M十件，支付宝',
        '26011 黑色 M 10',
        'document/paymentMethod/alipay',
        'document/payInFull',
      ],
      ['26011黑色M两打', '26011 黑色 M 24'],
    ],
  ],
  [
    'listedPurchase',
    [
      ['进价都加两块', 'changeCostPrices operation=delta value=2'],
      [
        '26006黑色L进价六十，杏色M进价六十二',
        'configureProductLine targetIdentity=26006 role=purchaseCost 黑色 L value=60 role=purchaseCost 杏色 M value=62',
      ],
      ['26005改成十件', '? 每个规格10件，还是合计10件？'],
    ],
  ],
  [
    'exchange',
    [
      [
        '李霞退26016雾蓝M，换L',
        '李霞',
        'salesExchangeReturn 26016 雾蓝 M 1',
        'salesExchangeOut 26016 雾蓝 L 1',
      ],
      ['来换货', '? 来换货'],
      ['切换到换出', 'collections/salesExchangeOut/activate'],
      [
        '退26011黑色M两件，换26012白色S一件，王霞',
        '王霞',
        'salesExchangeReturn 26011 黑色 M 2',
        'salesExchangeOut 26012 白色 S 1',
      ],
      [
        '26011黑色M换成酒红M',
        'salesExchangeReturn 26011 黑色 M 1',
        'salesExchangeOut 26011 酒红 M 1',
      ],
      [
        '王霞退两件26011黑色M，换L',
        '王霞',
        'salesExchangeReturn 26011 黑色 M 2',
        'salesExchangeOut 26011 黑色 L 2',
      ],
      [
        '王霞退26011黑色M，拿26012白色S',
        '王霞',
        'salesExchangeReturn 26011 黑色 M 1',
        'salesExchangeOut 26012 白色 S 1',
      ],
      [
        '退26011黑色M一件，还要退26012白色S，要白色L',
        'salesExchangeReturn 26011 黑色 M 1',
        'salesExchangeReturn 26012 白色 S 1',
        'salesExchangeOut 26012 白色 L 1',
      ],
      [
        '换26016雾蓝M一件，补差价二十',
        'salesExchangeOut 26016 雾蓝 M 1',
        'settlement/difference/collected=20',
      ],
    ],
  ],
  [
    'listedExchange',
    [
      [
        '退的打九折，清空换出',
        'changeDealPrices salesExchangeReturn operation=percent value=-10',
        'clearCollection salesExchangeOut',
      ],
    ],
  ],
  [
    'purchaseReturn',
    [
      ['退26011黑色M三件给锦绣制衣厂', '锦绣制衣厂', '26011 黑色 M 3'],
      ['26011黑色M坏了三件，退货原因开线', '26011 黑色 M 3', '? 原因开线'],
    ],
  ],
  [
    'listedReturn',
    [['全部打九折，第三行删掉', 'changeDealPrices operation=percent value=-10', '? 没有第三行']],
  ],
  [
    'stocktake',
    [
      ['26020灰色M五件，L两件，XL没了', '26020 灰色 M 5 灰色 L 2 灰色 XL 0'],
      ['26011黑色S三M四L五', '26011 黑色 S 3 黑色 M 4 黑色 L 5'],
      ['手提包五个', '手提包 5'],
      ['26145黑色28三，29二', '26145 黑色 28 3 黑色 29 2'],
      ['26011黑色M少了两件', '? 盘点请直接说一共有几件'],
      ['26011黑色M再加两件', '? 盘点请直接说一共有几件'],
      ['26011黑色M', '? 26011黑色M'],
    ],
  ],
  [
    'listedStocktake',
    [
      [
        '26006恢复账面，第二行没了',
        'restoreInventoryCheckBookQuantities a',
        'setLineQuantities b 0',
      ],
    ],
  ],
  [
    'transfer',
    [
      ['调三条26036豆绿28到东街分店', 'role=target 东街分店', '26036 豆绿 28 3'],
      [
        '东街分店要26011黑色M三件，26012白色S两件',
        'role=target 东街分店',
        '26011 黑色 M 3',
        '26012 白色 S 2',
      ],
      ['调拨26011黑色M三件八十', '? 调拨26011黑色M三件八十'],
    ],
  ],
  ['listedTransfer', [['26006全部调走', 'fillTransferQuantitiesFromStock a']]],
  [
    'form',
    [
      [
        '货号K932，库存十件，成本六十，售价一百二，保存',
        'configureProductLine 10 role=catalogCost value=60 role=archiveRetail value=120 K932',
        'footer/save',
      ],
      [
        '进价一盒五十，一盒十双',
        'configureProductLine role=catalogCost value=50 unitName=盒 ratio=10',
      ],
      ['保存，进价明天再说', '? 进价明天再说', '? 还没有保存'],
      [
        '红黑SML，每个规格库存两件，进价四十，售价按加价',
        'configureProductLine targetMode=multi 红 S 2 红 M 2 红 L 2 黑 S 2 黑 M 2 黑 L 2 role=catalogCost value=40 role=archiveRetail',
      ],
      [
        '红色黑色，红色售价四百八，去掉黑色',
        'configureProductLine targetMode=multi valueName=红色 valueName=黑色 valueName=黑色 role=archiveRetail 红色 value=480',
      ],
      [
        '连衣裙，分类连衣裙，保存',
        'configureProductLine categoryName=连衣裙',
        '? 连衣裙',
        '? 还没有保存',
      ],
      [
        '白色改成米白，一盒十件，按盒填',
        'configureProductLine from=白色 to=米白 unitName=盒 ratio=10 viewUnit=pack',
      ],
    ],
  ],
])('on %s', (screen, sentences) => {
  // The sentence is both the title of the test and the first argument; the cells behind it are
  // gathered into `outcome`. Punctuation is part of what is tested: 26016酒红S一件，袋子要大的 adds the
  // piece and asks about the bag, but without the comma nothing is added and only the question is
  // left.
  it.each(sentences)('%s', async (said, ...outcome) => {
    // Compares the whole list in order, so an extra step or an additional question fails as surely
    // as a lacking one.
    expect(await say(screen, said)).toEqual(outcome)
  })
})

// These sentences leave out the product or the variant, which has to come from the turn before.
// 再来两件 takes over 黑色 M and adds 2; 再来一件白色M八十 names its own variant and takes over only the line;
// 不对，三件 corrects the 2 just added to 3 and does not add 3 more. 一件八十 changes the price on line
// `b`, which is the line of 26005 on this screen.
it.each([
  ['再来两件', 'attach=line 黑色 M 2'],
  ['再来一件白色M八十', 'attach=line salePrice=80 白色 M 1'],
  [
    '再来一件白色M八折',
    'attach=line 白色 M 1',
    'configureProductLine role=saleDeal 白色 M value=-20',
  ],
  ['一件八十', 'changeSalePrices b operation=set value=80'],
  ['不对，三件', 'configureProductLine 黑色 M 3'],
])('after 26005黑色M两件: %s', async (said, ...outcome) => {
  // What an earlier 26005黑色M两件 would have led to: one product with a quantity of 2 at 黑色 and M.
  const args = {
    productCode: '26005',
    matrixQuantities: [{ axis1Value: '黑色', axis2Value: 'M', quantity: 2 }],
  }
  const steps = [{ op: 'invoke', toolName: 'addSalesProduct', args }] as const
  // The shared builder makes the message, so the planner gets the same form here as that builder
  // gives elsewhere. It is marked as completed, as a step that was already carried out.
  const done = buildScreenAgentStepsMessage(steps, { status: 'completed', applied: [] })
  // A chat turn carries text, so the finished steps go into the history as JSON in a turn of the
  // assistant.
  const history = [{ role: 'assistant', text: JSON.stringify(done) }] as const
  expect(await say('listedSale', said, history)).toEqual(outcome)
})

// The listed lines have lost their quantities here, so the planner cannot know how many of 26005
// are there already. It must then ask whether 2 more are meant, and not plan a step on a guess.
// `say` cannot be used, since it takes only unchanged screens and shortens the questions.
it('asks a device that does not tell how many there are', async () => {
  // Takes the snapshot out of the request and builds new objects from there on. `SCREENS` is
  // shared with the other tests and must keep its quantities.
  const { snapshot, ...request } = SCREENS.listedSale
  const { productLines = [] } = snapshot.context
  // `quantity` is named only to leave it out of `line`. The key is then absent altogether, which
  // is not the same as a quantity of 0.
  const untold = productLines.map(({ quantity: _quantity, ...line }) => line)
  const context = { ...snapshot.context, productLines: untold }
  const findWords = (said: string) => findShopWords(server.database, tenantId, said)
  const action = await planScreenAction(
    { planScreen: planSentence },
    { ...request, snapshot: { ...snapshot, context } },
    '26005酒红M两件一百五',
    { findWords },
  )
  // Even the price in the sentence must not be applied while the quantity is open.
  expect(action.steps).toEqual([])
  // An array given to `toMatchObject` must also agree in length, so there is exactly one question.
  // Only the part with the number is fixed; the wording around it may change.
  expect(action.pending).toMatchObject([{ question: expect.stringContaining('再加2件') }])
})

/**
 * Works on the payload as JSON, so one pattern serves cards of different shapes. The match that
 * stands first in the payload wins, whatever the order of the names in the pattern. Only values in
 * quotes are found; a bare number is passed over.
 */
const FIRST_FIGURE =
  /"(?:value|current|summary|metric|净销售额|净进货额|销量|退款|金额|收入|成本)":"([^"]*)"/

/** What is said, and of each card its title and first figure. */
async function ask(asker: keyof typeof askers, text: string): Promise<readonly string[]> {
  const told: string[] = []
  // The callback gathers what is told in the order it comes. Each text event becomes an entry of
  // its own, so an answer sent in two pieces would need two cells in the table. Events other than
  // texts and cards are left out.
  const { tools, close } = openBooks(server.database, askers[asker], (event) => {
    if (event.type === 'text') told.push(event.delta)
    if (event.type !== 'card') return
    // A card without a known figure still counts, with its title and nothing behind the space.
    const figure = FIRST_FIGURE.exec(JSON.stringify(event.card.payload))?.[1] ?? ''
    told.push(`${event.card.title} ${figure}`)
  })
  const turns = [{ role: 'user', text }] as const
  // The model wants a signal to stop by; this one is never aborted.
  const { signal } = new AbortController()
  // The time is handed over and not taken from the system clock, which would move 今天 away from the
  // seeded days.
  await rulesModel.answer({ turns, now: new Date(NOW), signal }, tools)
  // `told` is read only after the answer and the closing have both finished, so what is sent up to
  // then is included.
  await close()
  // Cuts off the hint at what else may be asked, together with the full stop before it. That is
  // why 没听懂“店” ends without one in the table, and why new examples in the hint do not break these
  // rows.
  return told.map((each) => each.replace(/。可以问.*/, ''))
}

// Each row has who asks, the question, and then the texts and cards in order. The amounts follow
// from the seeded records and `NOW`; a change to either can move many of them. Where no time is
// said, a product's sales cover 近30天. The owner has two shops, so the answers name the one they
// count, such as 总店; the manager has one and gets the same ¥104,285.5 for 店员业绩 without a shop
// name. For the clerk, 今天销售 comes with a second entry saying that only his own sales count.
it.each<[keyof typeof askers, question: string, ...told: string[]]>([
  ['owner', '东街分店昨天卖了多少', '东街分店昨天销售 ¥5,915'],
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
  ['owner', '黑色卖得好还是白色', '比较几样东西，请一样一样地问。'],
  ['owner', '哪个客户买得最多', '总店近30天买得最多的客户 ¥12,851'],
  ['owner', '哪个客户退货最多', '没听懂“哪个客户退货最多”问的是什么'],
  ['owner', '店员业绩', '总店近30天各店员净销售额 ¥104,285.5'],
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
  ['owner', '本月退货', '总店本月退回的商品 ¥219'],
  ['owner', '哪些货滞销', '总店近30天卖得最少的库存 0'],
  ['owner', '裤子滞销款', '总店裤子近30天卖得最少的库存 0'],
  ['owner', '哪些快没货了', '总店近30天好卖、库存不到销量一半的商品 22'],
  ['owner', '库存还有多少', '总店各分类库存 共 10,221 件'],
  ['owner', '连衣裙库存', '总店连衣裙各分类库存 共 2,062 件'],
  ['owner', '26011黑色还有几件', '总店26011黑色库存 共 19 件'],
  ['owner', '圆领T恤还有几件', '总店圆领T恤库存 共 789 件，只画最多的 30 种'],
  ['owner', '2601还有多少', '有多款商品的货号含“2601”，请说全。'],
  ['owner', '裤子28码还有几条', '总店裤子28各分类库存 共 316 件'],
  ['owner', '26011 大码还有几件', '总店26011L库存 共 10 件'],
  ['owner', '库存金额', '没听懂“库存金额”问的是什么'],
  ['owner', '26999还有多少', '没有货号“26999”的商品。'],
  ['owner', '昨天的库存', '库存只有现在的，没有昨天的。'],
  ['owner', '本月毛利', '总店本月毛利 ¥130,925.75'],
  ['owner', '裤子的毛利', '总店裤子近30天毛利 ¥30,045.6'],
  ['owner', '26011的进价', '总店26011近30天售出商品的成本 8'],
  ['owner', '上个月净利润', '总店上月净利润 ¥92,273.95'],
  ['owner', '本月付了供应商多少钱', '总店本月付款共 ¥109,660 ¥17,715'],
  ['owner', '小周上个月业绩怎么样', '东街分店小周上月销售 ¥89,499'],
  ['owner', '衣语本月买了多少', '总店衣语女装本月销售 ¥5,543.75'],
  ['owner', '本月费用', '总店本月费用共 ¥137.1 ¥81.1'],
  ['owner', '本月花了多少钱', '总店本月支出共 ¥109,797.1 ¥17,715'],
  ['owner', '微信今天收了多少', '总店微信今天收支 ¥875'],
  ['owner', '今天收了多少钱', '总店今天收支 ¥875'],
  ['owner', '上月进货', '总店上月进货 ¥34,818'],
  ['owner', '锦绣制衣厂上月进货多少', '总店锦绣制衣厂上月进货 ¥14,277'],
  ['owner', '欠锦绣制衣厂多少', '欠供应商的钱：总店锦绣制衣厂 1 位，共 ¥3,700'],
  ['owner', '我们还欠供应商多少钱', '欠供应商的钱：总店 7 位，共 ¥36,621'],
  ['owner', '谁还欠款', '还没结清的客户：总店 12 位，共 ¥45,703.5'],
  ['owner', '我欠多少', '欠供应商的钱：总店 7 位，共 ¥36,621'],
  ['owner', '我欠谁的钱', '欠供应商的钱：总店 7 位，共 ¥36,621'],
  ['owner', '锦绣制衣厂欠我多少', '没听懂“锦绣制衣厂欠我多少”问的是什么'],
  ['owner', '谁欠得最多', '还没结清的客户：总店 12 位，共 ¥45,703.5'],
  ['owner', '本月欠款', '客户欠款只有现在的，没有本月的。'],
  ['owner', '衣语女装付了多少', '总店衣语女装近30天收支 ¥1,076'],
  ['owner', '今天微信卖了多少', '销售额不能只看“微信”的，请换个问法。'],
  ['owner', '赵丽欠多少', '总店赵丽：目前没有客户欠款。'],
  ['owner', '店员业绩里连衣裙卖了多少', '店员业绩不能只看“连衣裙”的，请换个问法。'],
  ['owner', '今天有多少客户', '没听懂“今天有多少客户”问的是什么'],
  ['owner', '26011卖多少钱', '没听懂“26011卖多少钱”问的是什么'],
  ['owner', '今天怎么样', '总店今天销售 ¥2,095'],
  ['owner', '哪个店卖得好', '没听懂“店”'],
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
  ['manager', '店员业绩', '近30天各店员净销售额 ¥104,285.5'],
  ['clerk', '今天销售', '今天销售 ¥1,550', '只算您自己开的单。'],
  ['clerk', '总店今天卖了多少', '您没有“总店”的权限，请联系管理员开通。'],
  ['clerk', '26011还有几件', '26011库存 共 22 件'],
])('%s asks: %s', async (asker, question, ...told) => {
  // The first two cells fill the title, so a failure shows who asked what.
  expect(await ask(asker, question)).toEqual(told)
})
