/**
 * Talks as they are held at a counter, with what stands on the screen in the end. Others are held and printed by
 * `TALKS=FILE npx vitest run talks`, with a talk in each line.
 */

import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { openTalkShop, readTalk, type TalkShop } from './testTalks'

const { TALKS } = process.env

let shop: TalkShop
beforeAll(async () => {
  // Who writes talks for a file knows the first seventy products by heart, as people do in a small shop.
  const lastCode = TALKS && '26070'
  shop = await openTalkShop(Date.parse('2026-07-18T15:30:00+08:00'), lastCode)
})
afterAll(() => shop.close())

it.runIf(TALKS)('tells how the talks of a file end', async () => {
  const lines = readFileSync(TALKS ?? '', 'utf8').split('\n')
  for (const line of lines.filter((each) => each.trim() && !each.startsWith('#'))) {
    const talk = readTalk(line)
    const { answers, result } = await shop.hold(talk)
    const told = talk.sentences.map((said, index) => `  ${said}\n    ${answers[index]}`)
    console.log([line, ...told, `  = ${result.join('；')}`].join('\n'))
  }
})

describe.skipIf(TALKS)('a talk ends with what was said', () => {
  it.each([
    // A count that is repeated names the goods.
    ['sale | | 26005酒红M两件 | 两件一共一百五', '26005 酒红M×2 ¥150'],
    ['sale | 26005 酒红 M 2 | 两件打九折', '26005 酒红M×2 ¥160.2'],
    ['sale | 26005 酒红 M 2 | 两件现金', '26005 酒红M×2 ¥178；cash'],
    ['sale | 26005 酒红 M 2 | 就两件 | 酒红M够了 | 酒红M可以', '26005 酒红M×2 ¥178'],
    ['sale | 26005 酒红 M 2 | 是三件 | 再来一件 | 少一件', '26005 酒红M×3 ¥267'],
    ['sale | 26005 酒红 M 2 | 三件 | 一共三件', '26005 酒红M×3 ¥267'],
    ['sale | 26005 酒红 M 2 | 三件 | 再加', '26005 酒红M×5 ¥445'],
    ['sale | 26005 酒红 M 2 | 26005酒红M两件', '26005 酒红M×2 ¥178'],
    ['purchase | 26005 酒红 M 20 39 | 二十件三十五', '26005 酒红M×20 ¥700'],
    ['purchaseReturn | | 26005酒红M退五件 | 就退三件', '26005 酒红M×3 ¥117'],
    ['transfer | | 给东街分店拿26005酒红M三件 | 三件够了', '26005 酒红M×3；到分店'],
    // Less is said of goods that stand there.
    ['sale | 26005 酒红 M 2 | 衬衫鹅黄L一件', '26005 鹅黄L×1 酒红M×2 ¥267'],
    ['purchase | 26005 酒红 M 3 39 | 衬衫鹅黄M十件', '26005 鹅黄M×10 酒红M×3 ¥507'],
    ['stocktake | 26005 酒红 M 4 | 衬衫酒红L十件', '26005 酒红M×4（账面3） 酒红L×10（账面5）'],
    ['sale | 26006 黑色 L 1 | 杏色也一样', '26006 黑色L×1 杏色L×1 ¥378'],
    ['sale | | 26026灰色M一件 | 米色也来一件 | 灰色不要了', '26026 米色M×1 ¥259'],
    ['sale | 26011 黑色 M 2 80 | 换成L', '26011 黑色L×2 ¥160'],
    ['sale | 26011 黑色 M 1 | 不要了', ''],
    ['sale | | 26011黑色M一件，26012白色S一件 | 不要了', '26011 黑色M×1 ¥89；26012 白色S×1 ¥129'],
    ['sale | 26011 黑色 M 2 | 一件换成L', '26011 黑色M×1 黑色L×1 ¥178'],
    [
      'purchase | 26030 鹅黄 M 3, 26030 鹅黄 L 3 | 都改成四件 | L只要两件',
      '26030 鹅黄M×4 鹅黄L×2 ¥444',
    ],
    ['purchase | 26128 5 | 五盒两百', '26128 ×50 ¥200'],
    ['sale | 26005 鹅黄 S 1 | 哦不，要M的', '26005 鹅黄S×1 ¥89'],
    [
      'stocktake | | 26012白色S两件，26011黑色M五件 | 白色M六件 | 加一件',
      '26012 白色S×2（账面3） 白色M×6（账面3）；26011',
    ],
    ['sale | 26016 酒红 M 2 | 不要M要S | 一件都不要了', ''],
    ['sale | 26016 酒红 M 2 | 一件是L的', '26016 酒红M×2 ¥338'],
    ['sale | 26016 酒红 M 2, 26031 粉色 S 1 | 一共五件', '26016 酒红M×2 ¥338；26031 粉色S×1 ¥159'],
    // The known price says whether an amount is for one or for all.
    ['sale | | 26011黑色M十件六百五', '26011 黑色M×10 ¥650'],
    ['purchase | | 26005酒红M二十件七百', '26005 酒红M×20 ¥700'],
    ['sale | | 26011黑色M两件一百 | 一共', '26011 黑色M×2 ¥100'],
    ['sale | | 26011黑色M两件一百 | 每件', '26011 黑色M×2 ¥200'],
    [
      'sale | 26011 黑色 M 1, 26012 白色 S 1 | 两件两百',
      '26011 黑色M×1 ¥89；26012 白色S×1 ¥129；优惠18',
    ],
    ['sale | 26008 灰色 M 1 | 那就四百二', '26008 灰色M×1 ¥420'],
    ['sale | 26011 黑色 M 3 | 七十五一件', '26011 黑色M×3 ¥225'],
    [
      'sale | 26011 黑色 M 1, 26012 白色 S 1 | 26011九折，26012八折',
      '26011 黑色M×1 ¥80.1；26012 白色S×1 ¥103.2',
    ],
    [
      'sale | 26019 卡其 L 2, 26019 粉色 M 1 | 卡其的三百，粉色的一百五',
      '26019 卡其L×2 粉色M×1 ¥450',
    ],
    ['sale | 26041 粉色 M 1 | 再来一件，一共一百二', '26041 粉色M×2 ¥138；优惠18'],
    [
      'sale | 26026 灰色 L 1, 26022 黑色 L 1 | 黑的200，灰的220 | 再来一件26011黑色M，一共80',
      '26026 灰色L×1 ¥220；26022 黑色L×1 ¥200；26011 黑色M×1 ¥89',
    ],
    ['sale | | 26022黑色L3件 | 3件700 | 再来2件 | 5件1100', '26022 黑色L×5 ¥1100'],
    ['sale | 26022 黑色 L 3 | 700', '26022 黑色L×3 ¥700'],
    ['sale | 26022 黑色 L 3 200 | 加一件雾蓝L，八百', '26022 黑色L×3 ¥600'],
    [
      'purchase | | 26031焦糖S5M5L5，64 | 雾蓝S3M3 | 总共21件1344',
      '26031 雾蓝S×3 雾蓝M×3 焦糖S×5 焦糖M×5 焦糖L×5 ¥1344',
    ],
    [
      'purchase | | 26031焦糖S5件M5件 | 雾蓝S3件，焦糖M3件 | 一共二十件',
      '26031 焦糖S×5 焦糖M×5 ¥640',
    ],
    // What is said of the whole document.
    ['sale | 26011 黑色 M 1, 26012 白色 S 1 | 打九折', '26011 黑色M×1 ¥80.1；26012 白色S×1 ¥116.1'],
    [
      'sale | 26011 黑色 M 1, 26012 白色 S 1 | 一共两百',
      '26011 黑色M×1 ¥89；26012 白色S×1 ¥129；优惠18',
    ],
    [
      'sale | 26011 黑色 M 1, 26012 白色 S 1 | 抹零 | 刷卡',
      '26011 黑色M×1 ¥89；26012 白色S×1 ¥129；优惠8；other',
    ],
    ['purchase | 26011 黑色 M 10 | 先给三百 | 付清了', '26011 黑色M×10 ¥400；收付400'],
    // What is left after a discount is no second one.
    ['sale | 26029 米色 M 1 | 便宜她十块 | 99', '26029 米色M×1 ¥109；优惠10'],
    ['sale | 26011 黑色 M 2 | 便宜十块 | 一件八十', '26011 黑色M×2 ¥178；优惠18'],
    ['sale | 26011 黑色 M 2 | 打八折 | 微信 | 打九折', '26011 黑色M×2 ¥160.2'],
    ['sale | 26011 黑色 M 2 | 打八折 | 再打九折', '26011 黑色M×2 ¥128.16'],
    ['sale | 26005 酒红 M 4 90 | 打九折 | 算错了，八五折', '26005 酒红M×4 ¥306'],
    [
      'sale | 26011 黑色 M 2 | 打八折 | 再来一件26012白色S打九折',
      '26011 黑色M×2 ¥142.4；26012 白色S×1 ¥116.1',
    ],
    // Who brings something back takes something else.
    [
      'exchange | | 张芳来换货，26005酒红S换M',
      '退 26005 酒红S×1 ¥89；换 26005 酒红M×1 ¥89；客户张芳',
    ],
    ['exchange | | 退26005酒红S一件 | 拿26006黑色L', '退 26005 酒红S×1 ¥89；换 26006 黑色L×1 ¥189'],
    ['exchange | | 退26011黑色M一件 | 换L', '退 26011 黑色M×1 ¥89；换 26011 黑色L×1 ¥89'],
    [
      'exchange | | 26011黑M换L | 再退一件26012白色S',
      '退 26011 黑色M×1 ¥89；退 26012 白色S×1 ¥129；换 26011 黑色L×1 ¥89',
    ],
    [
      'exchange | | 26012白色M要退 | 26016雾蓝M要拿走',
      '退 26012 白色M×1 ¥129；换 26016 雾蓝M×1 ¥169',
    ],
    [
      'exchange | | 换出26012白色M | 退回26011黑色M | 换出的再加一件',
      '退 26011 黑色M×1 ¥89；换 26012 白色M×2 ¥258',
    ],
    // Of a name that nobody knows, the goods before know nothing.
    ['sale | 26025 卡其 M 2 | 小发夹，不要了', '26025 卡其M×2 ¥618'],
    ['sale | 26025 卡其 M 1 | 再给她搭个围脖，一百', '26025 卡其M×1 ¥309'],
    ['sale | 26025 卡其 M 2 | 小发夹，再来一件', '26025 卡其M×2 ¥618'],
    // Pieces that had no size get one later.
    ['purchase | | 新款K901黑色三十件 | M十件，L二十件', 'K901 黑色M×10 黑色L×20 ¥0'],
    ['purchase | | 新款K901黑色三十件 | M十件，L十件', 'K901 黑色不分码×30 ¥0'],
    ['sale | 26011 黑色 M 2, 26011 灰色 M 1 | M换成L', '26011 灰色L×1 黑色L×2 ¥267'],
    ['sale | 26011 黑色 M 2 | 有点小，拿L的', '26011 黑色L×2 ¥178'],
    ['sale | 26011 黑色 M 1 | 不对，是L', '26011 黑色L×1 ¥89'],
    ['sale | 26011 黑色 M 3 | 两件小了，要L', '26011 黑色M×1 黑色L×2 ¥267'],
    ['sale | 26011 黑色 M 3 | 两件小了，不要了', '26011 黑色M×1 ¥89'],
    ['sale | 26011 黑色 M 3 | 有一件小了，换成L', '26011 黑色M×3 ¥267'],
    ['sale | 26011 黑色 M 2 | 都要L', '26011 黑色L×2 ¥178'],
    ['sale | 26011 黑色 M 2 | 换成M', '26011 黑色M×2 ¥178'],
    ['sale | 26011 黑色 M 2, 26012 白色 S 1 | 都要M', '26011 黑色M×2 ¥178；26012 白色S×1 ¥129'],
    ['purchase | 26011 黑色 M 10 | M不对，是L', '26011 黑色L×10 ¥400'],
    ['sale | 26011 黑色 M 1 | 再拿一件灰的', '26011 灰色M×1 黑色M×1 ¥178'],
    ['sale | | 26021粉色27一条，28一条', '26021 粉色27×1 粉色28×1 ¥178'],
    ['sale | | 26011灰色黑色各一件，都是L', '26011 灰色L×1 黑色L×1 ¥178'],
    ['sale | 26044 白色 M 1 | M的要雾蓝的', '26044 雾蓝M×1 ¥139'],
    ['sale | 26011 黑色 M 3 | 不是三件，是两件', '26011 黑色M×2 ¥178'],
    [
      'purchase | | 26011黑色M、L各十件，灰色各五件',
      '26011 灰色M×5 灰色L×5 黑色M×10 黑色L×10 ¥1200',
    ],
    ['purchase | 26011 黑色 M 5, 26011 黑色 L 3 | M也要三件', '26011 黑色M×3 黑色L×3 ¥240'],
    // Which goods an amount is about.
    [
      'sale | 26011 黑色 M 2, 26025 卡其 M 1 | 风衣只收两百八',
      '26011 黑色M×2 ¥178；26025 卡其M×1 ¥280',
    ],
    ['sale | 26002 藏青 28 10 | 再来一条三十', '26002 藏青28×10 ¥2190'],
    ['sale | 26002 藏青 28 1 | 再来条三十的', '26002 藏青28×1 藏青30×1 ¥438'],
    ['purchase | | 收26011黑色M十件，三百八', '26011 黑色M×10 ¥380'],
    ['purchase | | 26011黑色M五件，三十一件', '26011 黑色M×5 ¥150'],
    ['sale | 26011 黑色 M 1, 26014 1 | 包送她', '26011 黑色M×1 ¥89；26014 ×1 ¥0'],
    ['sale | 26011 黑色 M 2 | 一件不要钱', '26011 黑色M×2 ¥178'],
    ['sale | 26011 黑色 M 1, 26012 白色 S 1 | 各减五块', '26011 黑色M×1 ¥84；26012 白色S×1 ¥124'],
    // Who swaps takes something else, and what was brought back stays what it is.
    ['exchange | 退 26011 黑色 L 1 | 换成灰的', '退 26011 黑色L×1 ¥89；换 26011 灰色L×1 ¥89'],
    ['exchange | | 26062卡其M小了，换成L', '退 26062 卡其M×1 ¥89；换 26062 卡其L×1 ¥89'],
    ['exchange | | 26062卡其M起球，换L', ''],
    // What was to go out is changed, and what was brought back stays.
    [
      'exchange | 退 26005 酒红 M 1, 26005 酒红 L 1 | L也大了，换S吧',
      '退 26005 酒红M×1 ¥89；换 26005 酒红S×1 ¥89',
    ],
    ['exchange | | 26005酒红M换L | 换XL吧', '退 26005 酒红M×1 ¥89；换 26005 酒红XL×1 ¥89'],
    ['exchange | | 26005酒红M换L | 不要L要XL', '退 26005 酒红M×1 ¥89；换 26005 酒红XL×1 ¥89'],
    [
      'exchange | 退 26012 焦糖 M 3 | 一件换S | 两件换成L',
      '退 26012 焦糖M×3 ¥387；换 26012 焦糖S×1 焦糖L×2 ¥387',
    ],
    ['exchange | 退 26012 焦糖 M 3 | 都换成S', '退 26012 焦糖M×3 ¥387；换 26012 焦糖S×3 ¥387'],
    // Money that goes back is what is left between both lists, and no price.
    [
      'exchange | 退 26016 粉色 S 1, 26023 杏色 S 1 | 退她二十 | 退她三十',
      '退 26016 粉色S×1 ¥169；换 26023 杏色S×1 ¥149',
    ],
    ['exchange | 退 26016 粉色 S 2 | 退她二十 | 退三百', '退 26016 粉色S×2 ¥300'],
    ['exchange | | 茉莉女装退回来五件26031粉色L', '退 26031 粉色L×5 ¥795；客户茉莉女装'],
    ['exchange | 退 26005 酒红 M 1 80 | 换件L', '退 26005 酒红M×1 ¥80；换 26005 酒红L×1 ¥80'],
    ['exchange | 退 26005 酒红 M 1 | 不要了', '退 26005 酒红M×1 ¥89'],
    // Said of each, it is about all lines.
    [
      'sale | 26005 酒红 M 2, 26006 黑色 L 2 | 各减一件 | 每样再加俩',
      '26005 酒红M×3 ¥267；26006 黑色L×3 ¥567',
    ],
    // What is given away costs nothing, and the others what they did.
    ['sale | 26005 酒红 M 1 | 再送个26067，不算钱', '26005 酒红M×1 ¥89；26067 ×1 ¥0'],
    ['sale | 26012 白色 S 10 75 | 再送一件，不要钱', '26012 白色S×11 ¥750'],
    // Five in all are of the colour and size that was counted; "没有了" may mean that all is.
    ['stocktake | 26049 米色 S 3 | 加起来五件 | 没有了', '26049'],
    // What another shop sends is no transfer of this one.
    ['transfer | | 东街分店送来26005酒红M三件', ''],
    ['transfer | | 收到东街分店26005酒红M三件', ''],
    [
      'sale | 26035 白色 M 5, 26035 灰色 M 5 | 白的45灰的40 | 灰的不要了，白的再来三件',
      '26035 白色M×8 ¥360',
    ],
    // A short number is what goods cost, and a word of the trade no new product.
    ['sale | 26012 白色 S 1, 26051 黑色 M 1 | 裙子不要了 | 衬衣120给她', '26012 白色S×1 ¥120'],
    ['sale | 26031 灰色 M 6 | 再加半打L | 十二件全按135', '26031 灰色M×6 灰色L×6 ¥1620'],
    ['purchase | 26037 墨绿 M 3 | 墨绿那个160拿的', '26037 墨绿M×3 ¥480'],
    ['purchaseReturn | 26028 墨绿 M 4 | 四件退280', '26028 墨绿M×4 ¥280'],
    ['sale | | T恤一件 | 裤子80一条', ''],
    ['purchase | | 裙子十条 | 提花衬衫裙墨绿M十件 | 160十件', ''],
    // Why something is said, and that it is right, changes nothing.
    [
      'sale | 26011 黑色 M 2 | 扫重了，就一件 | 嗯，一件 | 她同意了 | 价格不变',
      '26011 黑色M×1 ¥89',
    ],
    ['purchase | 26011 黑色 M 10 40 | 涨价了，四十二 | 就这些', '26011 黑色M×10 ¥420'],
    ['sale | 26011 黑色 M 1 | 她朋友也要一件L | 对，两件', '26011 黑色M×1 黑色L×1 ¥178'],
    // What was said last holds instead.
    ['sale | 26011 黑色 M 2 | 再拿两件 | 我说的是一共两件', '26011 黑色M×2 ¥178'],
    ['sale | 26011 黑色 M 2 | 再来一件 | 算了，还是两件吧', '26011 黑色M×2 ¥178'],
    ['purchase | 26011 黑色 M 5 | 补到十件 | 不是补到十件，是再补十件', '26011 黑色M×10 ¥400'],
    // Of all that was scanned.
    [
      'sale | 26011 黑色 M 2, 26012 白色 S 2 | 各减一件 | 每样再加两件',
      '26011 黑色M×3 ¥267；26012 白色S×3 ¥387',
    ],
    [
      'sale | 26005 酒红 M 2, 26012 白色 S 2 | 红的加一件',
      '26005 酒红M×3 ¥267；26012 白色S×2 ¥258',
    ],
    ['purchase | | 两打26011黑色M', '26011 黑色M×24 ¥960'],
    ['stocktake | 26011 黑色 M 6 | 仓库还有五件 | 数了一遍，九件', '26011 黑色M×9（账面5）'],
    ['transfer | | 26011黑色M三件带去东街', '26011 黑色M×3；到分店'],
    ['sale | 26012 白色 S 1 75 | 她妹妹也要一件M | 妹妹那件算七十', '26012 白色S×1 白色M×1 ¥145'],
    // Each is said of the line that holds it.
    [
      'sale | 26005 酒红 M 2, 26012 白色 S 2 | 红的八十，白的一百 | 白的还是九十吧 | 红的不要了，白的加一件',
      '26012 白色S×3 ¥270',
    ],
    ['sale | | 要一件26006黑的 | L吧', '26006 黑色L×1 ¥189'],
    ['sale | 26011 黑色 M 2 90 | 收一百定金', '26011 黑色M×2 ¥180；收付100'],
    ['stocktake | 26005 酒红 M 5 | 卖了一件 | 拿走两件', '26005 酒红M×5（账面3）'],
    ['purchase | 26011 黑色 M 5 | 多了一件 | 太多了，要三件', '26011 黑色M×3 ¥120'],
    ['stocktake | 26005 酒红 M 5 | 橱窗里两件', '26005 酒红M×5（账面3）'],
    // Some of the pieces are others, and some stay.
    ['purchase | 26011 黑色 M 10 | 里面混了一件L的 | 总数还是十件', '26011 黑色M×9 黑色L×1 ¥400'],
    ['purchaseReturn | 26011 黑色 M 10 | 留三件自己卖 | 其他的退', '26011 黑色M×7 ¥280'],
    ['transfer | 26011 黑色 M 5, 26012 白色 S 5 | 黑的全留下，不调', '26012 白色S×5'],
    ['sale | 26011 黑色 M 1, 26011 黑色 L 1 | 大的那件便宜十块', '26011 黑色M×1 黑色L×1 ¥168'],
    // What a stranger hands over pays for his goods, and so does what is left of an exchange.
    ['sale | 26011 黑色 M 2 | 给了两百 | 找她二十二', '26011 黑色M×2 ¥178；收付178'],
    ['sale | 26011 黑色 M 2 | 收一百七', '26011 黑色M×2 ¥178；优惠8'],
    [
      'exchange | 退 26011 黑色 M 1, 26012 白色 S 1 | 补四十 | 她补三十就行，现金',
      '退 26011 黑色M×1 ¥89；换 26012 白色S×1 ¥129；优惠10；cash',
    ],
    [
      'exchange | 退 26011 黑色 M 1, 26012 白色 S 1 | 补一百 | 退她四十 | 差四十',
      '退 26011 黑色M×1 ¥89；换 26012 白色S×1 ¥129',
    ],
    [
      'exchange | 退 26012 白色 S 1 | 张芳换26011黑色M | 找回四十 | 差的先记账',
      '退 26012 白色S×1 ¥129；换 26011 黑色M×1 ¥89；客户张芳',
    ],
    // What is taken for goods that came back is said of them, and brings no more of them back.
    [
      'exchange | 退 26011 灰色 M 5 80, 退 26011 灰色 L 5 80 | 全换酒红',
      '退 26011 灰色M×5 灰色L×5 ¥800；换 26011 酒红M×5 酒红L×5 ¥800',
    ],
    [
      'exchange | 退 26053 卡其 M 1, 退 26062 卡其 M 1 | 衬衫换L | 看中26011灰色M',
      '退 26053 卡其M×1 ¥109；退 26062 卡其M×1 ¥89；换 26053 卡其L×1 ¥109；换 26011 灰色M×1 ¥89',
    ],
    [
      'exchange | 退 26014 1, 退 26005 酒红 M 1 | 两件换一件26026米色L',
      '退 26014 ×1 ¥119；退 26005 酒红M×1 ¥89；换 26026 米色L×1 ¥259',
    ],
    // Goods go by a part of their name, by what they come in, and by what they cost; asked again, only the rest is said.
    ['sale | | 加个手提包，甜美格纹的', '26067 ×1 ¥69'],
    ['sale | | 简约天丝那款阔腿裤，焦糖28、29各一条', '26052 焦糖28×1 焦糖29×1 ¥218'],
    ['sale | | 天丝短袖上衣鹅黄M一件 | 49那个', '26061 鹅黄M×1 ¥49'],
    ['sale | | 26042粉五黄五 | 都是M', '26042 粉色M×5 鹅黄M×5 ¥890'],
    // Colours and sizes that are counted together.
    [
      'transfer | | 26030每个颜色每个码一件',
      '26030 鹅黄M×1 鹅黄L×1 鹅黄XL×1 白色M×1 白色L×1 白色XL×1',
    ],
    [
      'sale | | 26043三个色各来一手',
      '26043 酒红S×1 酒红M×1 酒红L×1 白色S×1 白色M×1 白色L×1 米色S×1 米色M×1 米色L×1 ¥711',
    ],
    ['sale | | 26032黑灰各三件，M一L二', '26032 黑色M×1 黑色L×2 灰色M×1 灰色L×2 ¥654'],
    ['purchase | | 26055四件，雾蓝藏青平分，都是M', '26055 雾蓝M×2 藏青M×2 ¥320'],
    // What stands there becomes another colour or size.
    ['sale | 26005 酒红 M 1, 26005 鹅黄 M 1 | 衬衫都改L', '26005 鹅黄L×1 酒红L×1 ¥178'],
    ['sale | 26011 黑色 M 2 | 是灰的，不是黑的', '26011 灰色M×2 ¥178'],
    ['purchase | 26037 雾蓝 M 3 | 再补三件 | 一件S，两件L', '26037 雾蓝S×1 雾蓝M×3 雾蓝L×2 ¥990'],
    ['sale | 26035 米色 M 5 | 按四十一件算', '26035 米色M×5 ¥200'],
    // What people tell beside their wish needs no answer, but goods that nobody knows do.
    ['sale | | 26011黑色M两件她很喜欢 | 她急着赶车 | 朋友在外面等着，微信', '26011 黑色M×2 ¥178'],
    [
      'sale | 26011 黑色 M 1 | 小发夹，来一件 | 来两件发夹 | 如果好卖，再补十件',
      '26011 黑色M×1 ¥89',
    ],
    [
      'exchange | 退 26029 米色 M 1 | 她说洗缩水了 | 换L',
      '退 26029 米色M×1 ¥109；换 26029 米色L×1 ¥109',
    ],
    ['transfer | 26029 米色 M 3 | 两件就够，那件留着卖', '26029 米色M×2'],
    // One of them is another, and what would do, too, may be wanted instead.
    ['sale | 26005 酒红 M 2 | 她妈那件要L | 鹅黄的也行', '26005 酒红M×1 酒红L×1 ¥178'],
    // Which pieces were meant may be told later.
    [
      'purchase | 26037 雾蓝 M 3 165 | 再补三件 | 一件S，两件L，蓝的',
      '26037 雾蓝S×1 雾蓝M×3 雾蓝L×2 ¥990',
    ],
    [
      'purchase | 26037 雾蓝 M 3 165 | M再补三件 | 一件S，两件L',
      '26037 雾蓝S×1 雾蓝M×6 雾蓝L×2 ¥1485',
    ],
    // Who agrees wants what was proposed.
    ['sale | 26059 灰色 L 1 | 她问两百八行不行 | 行，给她包起来', '26059 灰色L×1 ¥280'],
    ['sale | 26059 灰色 L 2 | 一共五百行吗 | 好，支付宝', '26059 灰色L×2 ¥578；优惠78；alipay'],
    ['purchase | 26005 酒红 M 10 39 | 三十五行不行 | 厂家说行', '26005 酒红M×10 ¥350'],
    ['transfer | 26005 酒红 M 3 | 调两件行吗 | 行', '26005 酒红M×2'],
    ['sale | 26059 灰色 L 1 | 两百八行吗 | 不行', '26059 灰色L×1 ¥289'],
    // Sizes that are numbers are neither goods nor money, and one that is told replaces the only one that stands there.
    ['purchase | | 26052焦糖27 28各四条 | 29加两条', '26052 焦糖27×4 焦糖28×4 焦糖29×2 ¥470'],
    ['sale | 26060 藏青 29 1 | 要30码 | 颜色换卡其', '26060 卡其30×1 ¥179'],
    ['sale | 26011 黑色 M 2 | 要L', '26011 黑色M×2 ¥178'],
    ['sale | 26011 黑色 M 3 | M两件换成L', '26011 黑色M×1 黑色L×2 ¥267'],
    // So many in all, with what is named beside them.
    [
      'purchaseReturn | | 26050焦糖S、M各一件 | 还有L，一共三件',
      '26050 焦糖S×1 焦糖M×1 焦糖L×1 ¥222',
    ],
    ['purchaseReturn | 26066 墨绿 M 3 | 只退两件 | 留一件', '26066 墨绿M×2 ¥156'],
    [
      'purchase | 26039 杏色 M 5, 26039 墨绿 M 5, 26039 酒红 M 5 | XL各两件',
      '26039 杏色M×5 杏色XL×2 墨绿M×5 墨绿XL×2 酒红M×5 酒红XL×2 ¥1491',
    ],
    // The sentence before was wrong.
    [
      'sale | | 26068雾蓝M到2XL各三件 | 不对，2XL只要一件',
      '26068 雾蓝M×3 雾蓝L×3 雾蓝XL×3 雾蓝2XL×1 ¥390',
    ],
    ['sale | 26011 黑色 M 2 | 不对，灰色一件', '26011 黑色M×2 ¥178'],
    ['purchase | 26047 焦糖 M 5 45 | 哦四十九，看错了', '26047 焦糖M×5 ¥245'],
    [
      'sale | 26059 黑色 L 1, 26044 白色 L 1 | 一套四百',
      '26059 黑色L×1 ¥289；26044 白色L×1 ¥139；优惠28',
    ],
    // What a stocktake counts is of the colour that was counted before.
    [
      'stocktake | | 26015黑色28三条29四条 | 29错了，五条 | 30没有',
      '26015 黑色29×5（账面4） 黑色30×0（账面4）',
    ],
    ['stocktake | | 26012白色S三件，焦糖S一件 | M没有', '26012'],
    // So many in all, and no more.
    ['transfer | 26011 米色 M 4 | 发三件 | 三件全发', '26011 米色M×3'],
    ['purchaseReturn | 26005 酒红 M 4 | 退两件就行 | 另外两件不退了', '26005 酒红M×2 ¥78'],
    ['sale | 26063 白色 M 1 | 这个她要三件 | 按三件算', '26063 白色M×3 ¥537'],
    ['sale | 26005 酒红 M 3 | 九十一件给她', '26005 酒红M×3 ¥270'],
    ['stocktake | 26034 灰色 M 5 | 仓库里还有三件 | 总共八件', '26034 灰色M×8（账面1）'],
    [
      'sale | 26022 粉色 L 1, 26043 白色 S 1 | 抹个零，三百',
      '26022 粉色L×1 ¥239；26043 白色S×1 ¥79；优惠18',
    ],
    ['sale | 26039 杏色 M 1 | 这件不要了，要酒红的M', '26039 酒红M×1 ¥149'],
    ['sale | 26013 墨绿 XL 1 | 大衣四百二', '26013 墨绿XL×1 ¥420'],
    ['transfer | 26030 白色 L 5 | 五件全发 | 发两件吧', '26030 白色L×2'],
    ['purchase | | 26009黑M五件L三件，雾蓝也一样', '26009 雾蓝M×5 雾蓝L×3 黑色M×5 黑色L×3 ¥1696'],
    [
      'stocktake | | 26017墨绿S9M没有，杏色每个码九件，XL没有',
      '26017 墨绿S×9（账面4） 杏色S×9（账面1） 杏色M×9（账面2） 杏色L×9（账面0） 杏色XL×0（账面4）',
    ],
    ['sale | | 26026灰M米M墨绿M各一件，一共七百', '26026 灰色M×1 米色M×1 墨绿M×1 ¥777；优惠77'],
    ['sale | 26015 黑色 28 2 | 一条要29的', '26015 黑色28×2 ¥338'],
    ['purchaseReturn | | 毛衣退五件，26029鹅黄，M三L二', '26029 鹅黄M×3 鹅黄L×2 ¥250'],
    ['sale | 26033 黑色 M 1 | 先收一百定金 | 剩下的记账', '26033 黑色M×1 ¥309；收付100'],
    ['purchase | | 26044白色，L二十，XL十', '26044 白色L×20 白色XL×10 ¥1830'],
    // Sizes that are numbers.
    [
      'stocktake | | 26070米色每个码都是三件 | 卡其的每个码两件，2XL没有',
      '26070 卡其L×2（账面4） 卡其XL×2（账面3） 卡其2XL×0（账面3） 米色L×3（账面2） 米色XL×3（账面5） 米色2XL×3（账面5）',
    ],
    ['sale | | 26053灰色M、L、XL，两件一件一件', '26053 灰色M×2 灰色L×1 灰色XL×1 ¥436'],
    [
      'exchange | 退 26015 黑色 28 2 | 一条换29，一条换30 | 颜色都换焦糖',
      '退 26015 黑色28×2 ¥338；换 26015 焦糖29×1 焦糖30×1 ¥338',
    ],
    ['purchaseReturn | 26004 豆绿 27 2 | 是28不是27', '26004 豆绿28×2 ¥122'],
    [
      'stocktake | | 26057墨绿的，27两条28三条，29没了，30四条31六条',
      '26057 墨绿27×2（账面1） 墨绿28×3（账面4） 墨绿29×0（账面2） 墨绿30×4（账面1） 墨绿31×6（账面1）',
    ],
    ['sale | | 26015黑色27到30分别是三四五六条', '26015 黑色27×3 黑色28×4 黑色29×5 黑色30×6 ¥3042'],
    ['sale | | 26015黑色282条', '26015 黑色28×2 ¥338'],
    [
      'purchase | | 新款K901牛仔裤蓝色28到30各三条，进价五十 | 少一条28的',
      'K901 蓝色28×2 蓝色29×3 蓝色30×3 ¥400',
    ],
  ])('%s', async (talk, result) => {
    const outcome = await shop.hold(readTalk(talk))
    expect(outcome.result.join('；'), outcome.answers.join('\n')).toBe(result)
  })
})
