/**
 * Talks as they are held at a counter, with what stands on the screen in the end. Others are held and printed by
 * `TALKS=FILE npx vitest run talks`, with a talk in each line. They also tell what each choice of
 * their last question leads to.
 */

import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { openTalkShop, readTalk, type TalkShop } from './testTalks'

const { TALKS } = process.env

let shop: TalkShop
beforeAll(async () => {
  // Who writes talks for a file knows these seventy products and the socks by heart, as people do in a small shop.
  const sold = TALKS && /^26(?:0[0-6]\d|070|128)/
  shop = await openTalkShop(Date.parse('2026-07-18T15:30:00+08:00'), sold)
})
afterAll(() => shop.close())

it.runIf(TALKS)(
  'tells how the talks of a file end',
  async () => {
    const lines = readFileSync(TALKS ?? '', 'utf8').split('\n')
    for (const line of lines.filter((each) => each.trim() && !each.startsWith('#'))) {
      const talk = readTalk(line)
      const { answers, choices, result } = await shop.hold(talk)
      const told = [line, ...answers.map((answer) => `    ${answer}`), `  = ${result.join('；')}`]
      for (const [index, choice] of choices.entries()) {
        const sentences = [...talk.sentences, `>${index + 1}`]
        const tapped = await shop.hold({ ...talk, sentences })
        told.push(`    > ${choice}`, `      ${tapped.answers.at(-1)} = ${tapped.result.join('；')}`)
      }
      console.log(told.join('\n'))
    }
  },
  600_000,
)

describe.skipIf(TALKS)('a talk', () => {
  it.each([
    [
      'sale | | 李丽拿26011黑色M两件，灰色L一件，微信',
      '26011 灰色L×1 黑色M×2 ¥267；客户李丽；收付full',
    ],
    [
      'sale | | 26012白色S、M各一件，都打九折 | 抹零 | 现金',
      '26012 白色S×1 白色M×1 ¥232.2；优惠0.2；cash',
    ],
    ['sale | | 五件26011，黑色M三件，其余L，一共四百', '26011 黑色M×3 黑色L×2 ¥400'],
    [
      'sale | | 26011黑色M两件，26012白色S一件 | 一共两百八 | 客户王霞，付一百，剩下的欠着',
      '26011 黑色M×2 ¥178；26012 白色S×1 ¥129；客户王霞；优惠27；收付100',
    ],
    [
      'sale | | 26011黑色M两件，不是两件是三件 | 再来件26012白色S | 衬衣不要了',
      '26011 黑色M×3 ¥267',
    ],
    [
      'sale | | 26011黑色M、L各一件，八十一件 | 26014手提包一个，便宜十块',
      '26011 黑色M×1 黑色L×1 ¥160；26014 ×1 ¥119；优惠10',
    ],
    ['sale | 26011 黑色 M 2 | 错了，是L | 八十块 | 少拿一件', '26011 黑色L×1 ¥80'],
    // What a stranger pays is the price, and who brings back a bargain takes the same for it.
    [
      'sale | 26011 黑色 M 2 | 一件换成L | 收一百六',
      '26011 黑色M×1 黑色L×1 ¥178；优惠18；收付full',
    ],
    ['sale | | 26040白色百褶裙一条，加大码', '26040 白色XL×1 ¥149'],
    ['sale | 26011 黑色 M 2 | M不要了，换成L', '26011 黑色L×2 ¥178'],
    ['sale | 26011 黑色 M 2 | 便宜十块 | 一件八十', '26011 黑色M×2 ¥160'],
    ['sale | 26011 黑色 M 2 | 算一百七', '26011 黑色M×2 ¥170'],
    ['sale | 26011 黑色 M 3 | 少算十块 | 再便宜五块', '26011 黑色M×3 ¥267；优惠15'],
    // A line that gets other pieces stays for them.
    ['sale | 26026 灰色 M 1 | M不要了，拿件L的', '26026 灰色L×1 ¥259'],
    ['purchase | 26011 黑色 M 4 | M没到，到了两件L', '26011 黑色L×2 ¥80'],
    // What one colour was changed to says nothing of another that stands there.
    [
      'sale | 26034 米色 L 1, 26034 灰色 L 1 | 米色的改成XL，灰色的再加一件',
      '26034 灰色L×2 米色XL×1 ¥237',
    ],
    ['sale | 26011 黑色 M 1 | 黑色M换成L，再来一件灰色', '26011 灰色L×1 黑色L×1 ¥178'],
    // A discount for all leaves out what keeps its price.
    [
      'sale | 26011 黑色 M 1, 26014 1, 26128 3 | 都打九折，包和袜子不打折',
      '26011 黑色M×1 ¥80.1；26014 ×1 ¥119；26128 ×3 ¥36',
    ],
    ['purchase | 26006 黑色 M 5 | 每件比上次贵了三块钱', '26006 黑色M×5 ¥420'],
    ['sale | 26011 黑色 M 1, 26014 1 | 每件都给她减十块', '26011 黑色M×1 ¥79；26014 ×1 ¥109'],
    ['sale | 26011 黑色 M 1, 26014 1 | 满一百五减二十', '26011 黑色M×1 ¥89；26014 ×1 ¥119；优惠20'],
    // What was given for all of them is no other price.
    ['purchase | 26038 粉色 M 5 | 五件给了四百', '26038 粉色M×5 ¥455；收付400'],
    ['sale | 26057 藏青 28 1 | 她给了三百，找多少', '26057 藏青28×1 ¥229；收付229'],
    [
      'exchange | 退 26011 黑色 M 1, 换 26012 白色 M 1 | 差价补30算了',
      '退 26011 黑色M×1 ¥89；换 26012 白色M×1 ¥129；优惠10',
    ],
    // What was named changes, and nothing else.
    ['sale | 26011 黑色 M 2, 26011 灰色 L 1 | 灰色的七十', '26011 灰色L×1 黑色M×2 ¥248'],
    ['sale | | 26011黑色M两件，送一件26011黑色L', '26011 黑色M×2 黑色L×1 ¥178'],
    [
      'sale | 26011 黑色 M 2, 26014 1 | T恤八折，手提包不打折',
      '26011 黑色M×2 ¥142.4；26014 ×1 ¥119',
    ],
    // Money that comes in is no price.
    ['sale | | 26011黑色M一件，收了一百现金，找她十一', '26011 黑色M×1 ¥89；收付89；cash'],
    ['sale | 26011 黑色 M 2 | 王霞付一百 | 再付五十', '26011 黑色M×2 ¥178；客户王霞；收付150'],
    ['sale | 26011 黑色 S 1, 26040 白色 L 1 | 都改成M', '26011 黑色M×1 ¥89；26040 白色M×1 ¥149'],
    // What was agreed for all ends when some of it is put back.
    ['sale | 26011 黑色 M 2, 26014 1 | 一共两百六 | 手提包不要了', '26011 黑色M×2 ¥178'],
    ['sale | 26011 黑色 M 3 | 少一件，只要两件', '26011 黑色M×2 ¥178'],
    ['transfer | 26011 黑色 M 2 | 黑色M不够，改成一件', '26011 黑色M×1'],
    ['sale | 26011 黑色 M 1 | M有点小，换大一号', '26011 黑色L×1 ¥89'],
    ['sale | 26011 黑色 M 2, 26014 1 | T恤八十五一件，包送她', '26011 黑色M×2 ¥170；26014 ×1 ¥0'],
    ['sale | 26011 黑色 M 2, 26014 1 | 包拿掉，换26067', '26011 黑色M×2 ¥178；26067 ×1 ¥69'],
    [
      'sale | 26011 黑色 M 1, 26014 1 | 记王霞账上，先付一百',
      '26011 黑色M×1 ¥89；26014 ×1 ¥119；客户王霞；收付100',
    ],
    // Ten pairs are in a box.
    ['sale | | 26128袜子三盒 | 少两双 | 每双十块', '26128 ×28 ¥280'],
    ['purchase | | 26128袜子五双 | 改成三盒 | 四十五一盒', '26128 ×30 ¥135'],
    ['sale | | 26128袜子三盒，每双十块', '26128 ×30 ¥300'],
    ['sale | | 26128六双 | 一共72，收她70就好了', '26128 ×6 ¥72；优惠2；收付full'],
    ['purchaseReturn | 26047 焦糖 M 4 | 有一件还能卖，退三件', '26047 焦糖M×3 ¥147'],
    ['stocktake | | 26040白色M卖完了，一件都没有了', '26040 白色M×0（账面3）'],
    ['sale | 26011 黑色 M 2 | 拿掉一件，她妹妹不要了', '26011 黑色M×1 ¥89'],
    [
      'sale | 26011 黑色 M 2 | 王霞现金付100，剩78下个月结',
      '26011 黑色M×2 ¥178；客户王霞；收付100；cash',
    ],
    // What waits for its colours gets them from the next sentence.
    ['sale | | 26011八十，26014一百 | 26011黑色M', '26011 黑色M×1 ¥80；26014 ×1 ¥100'],
    ['exchange | | 26011退掉 | 黑色M', '退 26011 黑色M×1 ¥89'],
    // Who names the price first names it of what follows.
    ['sale | | 十块一双的26128拿五双', '26128 ×5 ¥50'],
    ['sale | | 一百六两件，26011黑色M、L各一件', '26011 黑色M×1 黑色L×1 ¥160'],
    ['sale | 26012 白色 M 1 | 一百二，再来一件26011黑色M', '26012 白色M×1 ¥120；26011 黑色M×1 ¥89'],
    ['purchase | | 26128袜子五盒，进价四块五 | 每双涨五毛', '26128 ×50 ¥250'],
    ['purchase | 26014 30 | 他给我们打九五折', '26014 ×30 ¥1510.5'],
    ['sale | 26015 黑色 28 1 | 再拿一条29的', '26015 黑色28×1 黑色29×1 ¥338'],
    ['exchange | | 26021雾蓝27的退了，拿条28的', '退 26021 雾蓝27×1 ¥89；换 26021 雾蓝28×1 ¥89'],
    [
      'newProduct | | 9005，法式碎花连衣裙，卖199，进价88',
      '款号9005法式碎花连衣裙；进价88；售价199',
    ],
    ['stocktake | | 26128袜子两盒 | 漏了一盒 | 还有五双 | 少了两双', '26128 ×33'],
    [
      'stocktake | 26011 黑色 M 3 | 柜子顶上还放着两双，所以26128一共是九双',
      '26011 黑色M×3（账面5）；26128 ×9',
    ],
    [
      'sale | | 26011黑色M、灰色M、米色M各一件，一共两百',
      '26011 灰色M×1 黑色M×1 米色M×1 ¥200.01；优惠0.01',
    ],
    // Which way goods go, the last verb says.
    ['exchange | | 李丽要把26011黑色M退掉，按八十退', '退 26011 黑色M×1 ¥80；客户李丽'],
    [
      'exchange | 退 26012 白色 M 1, 换 26012 白色 S 1 | 26025不要了，粉色L的，退掉',
      '退 26012 白色M×1 ¥129；退 26025 粉色L×1 ¥309；换 26012 白色S×1 ¥129',
    ],
    ['exchange | | 26011黑色M要大一号', '退 26011 黑色M×1 ¥89；换 26011 黑色L×1 ¥89'],
    [
      'exchange | 退 26012 白色 M 1, 换 26011 黑色 M 1 | 应该退她四十',
      '退 26012 白色M×1 ¥129；换 26011 黑色M×1 ¥89',
    ],
    ['exchange | 退 26012 白色 M 1, 换 26011 黑色 M 1 | 不换了', '退 26012 白色M×1 ¥129'],
    ['exchange | 退 26012 白色 M 1, 换 26012 白色 S 1 | 衬衣不退了', '换 26012 白色S×1 ¥129'],
    [
      'exchange | 退 26011 黑色 M 2 | 一件换灰色，一件换L',
      '退 26011 黑色M×2 ¥178；换 26011 灰色M×1 黑色L×1 ¥178',
    ],
    // Who names what is wrong, be it taken or brought back, takes another in its place.
    [
      'exchange | 退 26011 黑色 M 1, 26011 黑色 L 1 | L她穿着还是紧，给她拿灰色的',
      '退 26011 黑色M×1 ¥89；换 26011 灰色L×1 ¥89',
    ],
    [
      'exchange | 退 26011 黑色 M 1, 退 26012 白色 M 1 | 黑色的换L，白色的换S',
      '退 26011 黑色M×1 ¥89；退 26012 白色M×1 ¥129；换 26011 黑色L×1 ¥89；换 26012 白色S×1 ¥129',
    ],
    [
      'exchange | 退 26011 黑色 S 1, 26011 黑色 M 1 | 哦，要灰色的M',
      '退 26011 黑色S×1 ¥89；换 26011 灰色M×1 ¥89',
    ],
    ['exchange | 退 26014 1 | 包不要了，退钱给她，现金', '退 26014 ×1 ¥119；cash'],
    // Of goods that come back alone the refund is what they cost.
    ['exchange | 退 26012 白色 M 1 | 当时打折买的，就退她一百', '退 26012 白色M×1 ¥100'],
    [
      'exchange | 退 26011 黑色 M 1, 26012 白色 M 1 | 差四十，收她三十五就行',
      '退 26011 黑色M×1 ¥89；换 26012 白色M×1 ¥129；优惠5',
    ],
    // Behind 再来 a number is a size, and 都换 takes out what is in the place of those that came back.
    ['sale | 26015 黑色 28 1 | 再来30一条', '26015 黑色28×1 黑色30×1 ¥338'],
    ['exchange | 退 26011 黑色 M 2 | 都换L', '退 26011 黑色M×2 ¥178；换 26011 黑色L×2 ¥178'],
    ['exchange | 退 26011 黑色 M 1 | 不要M，要L', '退 26011 黑色M×1 ¥89；换 26011 黑色L×1 ¥89'],
    ['sale | | 真丝的那件茶歇裙酒红M一件', '26299 酒红M×1 ¥169'],
    [
      'sale | | 26006黑色L一件一百八，26005酒红M两件，一共三百五',
      '26006 黑色L×1 ¥180；26005 酒红M×2 ¥178；优惠8',
    ],
    // What is said of goods behind a pause brings no others.
    ['sale | 26011 黑色 M 1 | 拿条茶歇裙，真丝的，酒红M', '26011 黑色M×1 ¥89；26299 酒红M×1 ¥169'],
    [
      'exchange | 退 26011 黑色 M 1 | 她要L的，颜色也换成灰色',
      '退 26011 黑色M×1 ¥89；换 26011 灰色L×1 ¥89',
    ],
    // A discount is taken back, and the gift is of other goods.
    [
      'sale | 26045 酒红 M 1 | 打九折 | 算了，不打折，送一个26014',
      '26045 酒红M×1 ¥199；26014 ×1 ¥0',
    ],
    [
      'exchange | 退 26011 黑色 M 1 | 换L，送个26014',
      '退 26011 黑色M×1 ¥89；换 26011 黑色L×1 ¥89；换 26014 ×1 ¥0',
    ],
    [
      'purchase | 26069 焦糖 26 3, 26069 焦糖 27 3 | 每个码再加两条',
      '26069 焦糖26×5 焦糖27×5 ¥760',
    ],
    ['stocktake | 26030 白色 M 2 | L一件都没了', '26030 白色M×2（账面3） 白色L×0（账面4）'],
    ['stocktake | 26014 5 | 改成三十', '26014 ×30'],
    ['sale | 26015 黑色 28 2 | 28小了，都换29 | 改成30', '26015 黑色30×2 ¥338'],
    // What is added behind a change is as the goods have become, and a total that is enough leaves nothing owed.
    ['sale | 26011 黑色 L 1 | 不要黑的了，换酒红，再来件XL', '26011 酒红L×1 酒红XL×1 ¥178'],
    ['purchase | 26067 6 | 又到了四个 | 总共给三百就行', '26067 ×10 ¥330；优惠30'],
    ['purchase | 26067 10 | 先给三百就行', '26067 ×10 ¥330；收付300'],
    [
      'stocktake | 26021 雾蓝 26 2, 26021 雾蓝 27 2 | 那两条27看错了，是28',
      '26021 雾蓝26×2（账面1） 雾蓝28×2（账面5）',
    ],
    [
      'exchange | 退 26011 黑色 M 1 | 换成012那款，白色M',
      '退 26011 黑色M×1 ¥89；换 26012 白色M×1 ¥129',
    ],
    ['sale | 26015 黑色 28 2 | 一条改29 | 29的小了，拿30的', '26015 黑色28×1 黑色30×1 ¥338'],
    ['exchange | 退 26011 黑色 M 1 | 换L，不对，换S', '退 26011 黑色M×1 ¥89；换 26011 黑色S×1 ¥89'],
    // Hard to believe, and meant.
    ['sale | 26011 黑色 M 2 | 八块一件 | >1', '26011 黑色M×2 ¥16'],
    // What is given for a worn piece is no price of a new one.
    ['exchange | 退 26011 黑色 M 1 80 | 换L', '退 26011 黑色M×1 ¥80；换 26011 黑色L×1 ¥89'],
    ['exchange | | 拿26011黑色M换灰色M，补差价', '退 26011 黑色M×1 ¥89；换 26011 灰色M×1 ¥89'],
    [
      'newProduct | | 新增牛仔裤，编号9003，雾蓝和墨绿，27到28码，进价八十卖一百六',
      '款号9003牛仔裤；雾蓝27×0；雾蓝28×0；墨绿27×0；墨绿28×0；进价80；售价160',
    ],
    [
      'newProduct | | 款号9004，裤子，黑色，28到29码，六十块进的，卖139 | 还有一个白色',
      '款号9004裤子；黑色28×0；黑色29×0；白色28×0；白色29×0；进价60；售价139',
    ],
    ['newProduct | | 款号9001，红色SM，库存各五件', '款号9001；红色S×5；红色M×5'],
    // What leads to the name is none of it, and a colour that doesn't come after all goes.
    [
      'newProduct | | 新来的这件叫灯芯绒马甲，有黑色和卡其两个颜色，M、L两个码，六十进的，卖139 | 卖贵了，改成129 | 卡其没进，去掉',
      '款号灯芯绒马甲；黑色M×0；黑色L×0；进价60；售价129',
    ],
    ['newProduct | | 胸针，不分颜色尺码，三块进八块卖', '款号胸针；进价3；售价8'],
    [
      'sale | 26006 黑色 L 2, 26005 酒红 M 3 | 套头衫一百五，衬衫改成两件 | 最后那个不要了',
      '26006 黑色L×2 ¥300',
    ],
    [
      'purchase | | K601连衣裙黑色白色，S到M各三件，进价五十五卖一百二十九',
      'K601 黑色S×3 黑色M×3 白色S×3 白色M×3 ¥660',
    ],
    [
      'purchase | | 26011灰色M十件，L八件，都是三十八块进的 | 微信付了五百，剩下的欠着',
      '26011 灰色M×10 灰色L×8 ¥684；收付500',
    ],
    [
      'purchase | | 恒丰服装到货，26011灰色黑色各十件，M六件L四件',
      '26011 灰色M×6 灰色L×4 黑色M×6 黑色L×4 ¥800；供应商恒丰服装',
    ],
    [
      'purchase | | 26011灰色黑色M各十件 | L各八件',
      '26011 灰色M×10 灰色L×8 黑色M×10 黑色L×8 ¥1440',
    ],
    [
      'purchase | | 26011每个颜色M码各两件，一共三百二',
      '26011 灰色M×2 酒红M×2 黑色M×2 米色M×2 ¥320',
    ],
    [
      'purchase | | 从恒丰服装进的26012，四个颜色，M码各六件',
      '26012 杏色M×6 墨绿M×6 白色M×6 焦糖M×6 ¥1368；供应商恒丰服装',
    ],
    [
      'purchase | | 26011灰色M两件，其余码各四件',
      '26011 灰色S×4 灰色M×2 灰色L×4 灰色XL×4 灰色2XL×4 ¥720',
    ],
    [
      'purchase | 26011 灰色 M 10 | 黑色也十件 | 进价改成三十八 | 灰色改成八件',
      '26011 灰色M×8 黑色M×10 ¥684',
    ],
    ['purchase | 26011 灰色 M 10 | 到26011灰色M一件 | >1 | 是黑色不是灰色', '26011 黑色M×11 ¥440'],
    ['purchase | | 26067和26014各进五个', '26067 ×5 ¥165；26014 ×5 ¥265'],
    ['purchase | 26011 灰色 M 10 | 少了两件 | 现金付清', '26011 灰色M×8 ¥320；收付full；cash'],
    // How a delivery is told: it came, it is those goods, and all of them are his.
    [
      'purchase | | 恒丰服装送货来了，是26011，黑色M五件，L五件',
      '26011 黑色M×5 黑色L×5 ¥400；供应商恒丰服装',
    ],
    [
      'purchase | | 到了一包裤子，是26024卡其色的，27到30每个码三条，都是万顺制衣的',
      '26024 卡其27×3 卡其28×3 卡其29×3 卡其30×3 ¥912；供应商万顺制衣',
    ],
    ['purchase | | 26010粉色三件，M的，墨绿三件，L的', '26010 粉色M×3 墨绿L×3 ¥570'],
    ['purchase | 26067 10 | 总共给他三百，支付宝', '26067 ×10 ¥330；优惠30；收付full；alipay'],
    ['purchase | 26011 黑色 M 10, 26014 2 | 包没到，先拿掉', '26011 黑色M×10 ¥400'],
    ['purchase | 26011 黑色 M 5 | 其中有两件是L码的', '26011 黑色M×3 黑色L×2 ¥200'],
    // A number that the shop has is no new product, whatever is new about it.
    ['purchase | | 新到了一款26055，粉色S两件', '26055 粉色S×2 ¥160'],
    ['purchase | | 他们送了26128一百双', '26128 ×100 ¥500'],
    ['purchase | 26067 10 | 三百三十块支付宝转过去了', '26067 ×10 ¥330；收付330；alipay'],
    ['purchase | 26011 黑色 M 10 | 单子上写十件，只有八件，按八件收', '26011 黑色M×8 ¥320'],
    ['purchase | 26011 黑色 M 2, 26011 黑色 L 1 | L也是两件', '26011 黑色M×2 黑色L×2 ¥160'],
    // Shirts don't come in 28, and "给" alone pays nothing.
    ['purchase | 26011 黑色 M 10 | 28一件', '26011 黑色M×10 ¥280'],
    [
      'purchase | 26011 黑色 M 10 | 是恒丰服装的，你给改一下',
      '26011 黑色M×10 ¥400；供应商恒丰服装',
    ],
    // What a supplier gives up isn't owed.
    [
      'purchase | 26034 米色 M 18 | 零头他们不要，付七百，支付宝',
      '26034 米色M×18 ¥720；优惠20；收付full；alipay',
    ],
    [
      'purchase | 26014 10 | 付了五百现金，三十块零头不要了',
      '26014 ×10 ¥530；优惠30；收付500；cash',
    ],
    ['purchaseReturn | | 26011黑色M三件，L两件，都退给丽都时装', '26011 黑色M×3 黑色L×2 ¥200'],
    ['purchaseReturn | | 晨曦服饰多送了两件26011，黑色M码，退回去', '26011 黑色M×2 ¥80'],
    [
      'purchaseReturn | | 退晨曦服饰，26011黑色M两件，L一件，三十八一件，备注有污渍',
      '26011 黑色M×2 黑色L×1 ¥114；备注有污渍',
    ],
    ['purchaseReturn | 26011 黑色 M 2 | 多退一件 | L也退一件 | M不退了', '26011 黑色L×1 ¥40'],
    ['purchaseReturn | 26011 黑色 M 2 | 换成L | 都打九折', '26011 黑色L×2 ¥72'],
    [
      'purchaseReturn | 26011 黑色 M 2, 26012 白色 S 1 | 单价都是三十 | 衬衣不退了',
      '26011 黑色M×2 ¥60',
    ],
    [
      'exchange | | 李丽来换货，26011黑色S小了，换M | 差价现金',
      '退 26011 黑色S×1 ¥89；换 26011 黑色M×1 ¥89；客户李丽；cash',
    ],
    [
      'exchange | | 退两件26011黑色M，换26012白色M两件',
      '退 26011 黑色M×2 ¥178；换 26012 白色M×2 ¥258',
    ],
    ['exchange | | 黑色M码的26011换成L码', '退 26011 黑色M×1 ¥89；换 26011 黑色L×1 ¥89'],
    [
      'exchange | | 退掉26014，再拿26011灰色L和26067',
      '退 26014 ×1 ¥119；换 26011 灰色L×1 ¥89；换 26067 ×1 ¥69',
    ],
    ['exchange | 退 26011 黑色 M 2 | 换L', '退 26011 黑色M×2 ¥178；换 26011 黑色L×2 ¥178'],
    [
      'exchange | | 26011黑色M换L，26012白色S换M',
      '退 26011 黑色M×1 ¥89；退 26012 白色S×1 ¥129；换 26011 黑色L×1 ¥89；换 26012 白色M×1 ¥129',
    ],
    [
      'exchange | | 刘婷婷退26020灰色M一件，退现金',
      '退 26020 灰色M×1 ¥139；客户刘婷婷；收付139；cash',
    ],
    [
      'stocktake | | 26011黑色M五件，L没有 | XL四件 | M改成六件',
      '26011 黑色M×6（账面5） 黑色L×0（账面3） 黑色XL×4（账面3）',
    ],
    [
      'stocktake | | 26015黑色27到29各五条，30一条都没有',
      '26015 黑色27×5（账面3） 黑色28×5（账面3） 黑色29×5（账面4） 黑色30×0（账面4）',
    ],
    ['stocktake | 26005 酒红 M 6 | 鹅黄M也是两件 | 酒红不盘了', '26005 鹅黄M×2（账面3）'],
    ['stocktake | 26014 6 | 又找到一个', '26014 ×7'],
    ['stocktake | 26014 6 | 多数了一个', '26014 ×5'],
    // What there is in all holds, wherever some of it was found.
    ['stocktake | 26014 6 | 柜子里又翻出来两个，一共八个', '26014 ×8'],
    ['stocktake | | 26014外面挂着三个，仓库里还有两个', '26014 ×5'],
    ['stocktake | 26014 6 | 模特身上还挂着一个，也要算进去', '26014 ×7'],
    [
      'stocktake | 26015 黑色 28 5, 26015 黑色 29 5 | 不对，28六条，29七条',
      '26015 黑色28×6（账面3） 黑色29×7（账面4）',
    ],
    ['stocktake | | 26119米色L七件 | 看错了，是豆绿的', '26119 豆绿L×7（账面4）'],
    [
      'stocktake | | 26005酒红全部是七件',
      '26005 酒红S×7（账面2） 酒红M×7（账面3） 酒红L×7（账面5） 酒红XL×7（账面1） 酒红2XL×7（账面0）',
    ],
    [
      'stocktake | 26005 酒红 M 6 | L没有 | S、XL都是七件',
      '26005 酒红S×7（账面2） 酒红M×6（账面3） 酒红L×0（账面5） 酒红XL×7（账面1）',
    ],
    ['transfer | | 给东街送26011黑色M两件，26012白色S一件', '26011 黑色M×2；26012 白色S×1；到分店'],
    [
      'transfer | | 东街分店要26011黑色M、L各两件 | 灰色M也一件 | L少调一件',
      '26011 灰色M×1 黑色M×2 黑色L×1；到分店',
    ],
    [
      'transfer | 26011 黑色 M 2, 26011 黑色 L 2 | M改成三件，L改成一件 | 去东街的',
      '26011 黑色M×3 黑色L×1；到分店',
    ],
    ['transfer | 26011 黑色 M 2, 26014 1 | 手提包不调了 | 三件就够了', '26011 黑色M×3'],
    ['transfer | 26011 黑色 M 2 | 两件不够，要四件 | 都送到分店', '26011 黑色M×4；到分店'],
    ['transfer | | 分店的T恤卖完了，给她们送26011黑色的，M两件', '26011 黑色M×2；到分店'],
    ['sale | 26015 黑色 28 1 | 再要一条30', '26015 黑色28×1 黑色30×1 ¥338'],
    ['sale | | 26011黑色M一件，灰色M一件，两件一百七', '26011 灰色M×1 黑色M×1 ¥170'],
    ['purchase | | 26011黑色S五件M五件，灰色一样', '26011 灰色S×5 灰色M×5 黑色S×5 黑色M×5 ¥800'],
    // More than the new goods cost is what all of them come to.
    ['sale | 26011 黑色 M 1 | 再来个26014，一共两百', '26011 黑色M×1 ¥89；26014 ×1 ¥119；优惠8'],
    ['sale | | 26011黑色两件灰色一件，都要L码', '26011 灰色L×1 黑色L×2 ¥267'],
    // Who counts all of them first says no more than how many there are.
    ['sale | | 26011黑色两件，M和L', '26011 黑色M×1 黑色L×1 ¥178'],
    ['sale | | 两件T恤，26011黑色M和26034米色L', '26011 黑色M×1 ¥89；26034 米色L×1 ¥79'],
    ['stocktake | | 26067只剩一个', '26067 ×1'],
    ['purchase | | 26011黑色L5XL5', '26011 黑色L×5 黑色XL×5 ¥400'],
    [
      'transfer | | 26012四个颜色每个码各一件',
      '26012 杏色S×1 杏色M×1 杏色L×1 墨绿S×1 墨绿M×1 墨绿L×1 白色S×1 白色M×1 白色L×1 焦糖S×1 焦糖M×1 焦糖L×1',
    ],
    [
      'exchange | | 26011黑色S换M，灰色S换M',
      '退 26011 灰色S×1 黑色S×1 ¥178；换 26011 灰色M×1 黑色M×1 ¥178',
    ],
    // What stands there says how many another colour has, and who owes four yuan of five hundred owes nothing.
    [
      'sale | 26011 黑色 M 2, 26011 黑色 L 1 | 灰色也一样 | 王娟的，收五百三',
      '26011 灰色M×2 灰色L×1 黑色M×2 黑色L×1 ¥534；客户王娟；优惠4；收付full',
    ],
    [
      'sale | 26011 黑色 M 1, 26014 1 | 两件都打九折，收187',
      '26011 黑色M×1 ¥80.1；26014 ×1 ¥107.1；优惠0.2；收付full',
    ],
    [
      'sale | 26011 黑色 M 1, 26014 1 | 两样收两百',
      '26011 黑色M×1 ¥89；26014 ×1 ¥119；优惠8；收付full',
    ],
    ['sale | 26011 黑色 M 2 | 零头八块不要了', '26011 黑色M×2 ¥178；优惠8'],
    // Who can't owe has paid all of it, and others what they have paid.
    ['sale | 26067 1 | 现金六十', '26067 ×1 ¥69；优惠9；收付full；cash'],
    ['sale | 26067 1 | 王娟付了六十', '26067 ×1 ¥69；客户王娟；收付60'],
    ['transfer | | 分店要两件26011黑色L，一件灰色M', '26011 灰色M×1 黑色L×2；到分店'],
    // A part that was transferred is no more than that.
    [
      'sale | 26011 黑色 M 2 | 王娟先付一百，已经转过来了',
      '26011 黑色M×2 ¥178；客户王娟；收付100；other',
    ],
    [
      'purchase | 26011 黑色 M 2, 26011 黑色 L 3 | 每个码减一件 | 先转五十，剩下月底结',
      '26011 黑色M×1 黑色L×2 ¥120；收付50；other',
    ],
    ['purchase | | 26011黑色灰色各拿M一件L两件', '26011 灰色M×1 灰色L×2 黑色M×1 黑色L×2 ¥240'],
    ['sale | | 011黑色一手 | >1', '26011 黑色S×1 黑色M×1 黑色L×1 黑色XL×1 黑色2XL×1 ¥445'],
    [
      'exchange | 退 26012 白色 M 1, 换 26011 黑色 M 1 | 差的四十退现金',
      '退 26012 白色M×1 ¥129；换 26011 黑色M×1 ¥89；cash',
    ],
    // Who wants two has two in all, and what didn't fit goes.
    ['sale | 26035 白色 S 1, 26035 白色 M 1 | S那件拿掉，M的要两件', '26035 白色M×2 ¥98'],
    ['sale | 26021 粉色 27 1 | 27她穿着紧，拿28吧', '26021 粉色28×1 ¥89'],
    [
      'exchange | 退 26064 焦糖 M 1, 换 26064 黑色 M 1 | 黑的不要了，她还是拿雾蓝的',
      '退 26064 焦糖M×1 ¥89；换 26064 雾蓝M×1 ¥89',
    ],
    ['sale | | 26050黑色来件S，焦糖来件M', '26050 黑色S×1 焦糖M×1 ¥318'],
    ['purchase | | 26033黑色白色都是M两件L两件', '26033 黑色M×2 黑色L×2 白色M×2 白色L×2 ¥1040'],
    ['sale | 26011 黑色 M 2 | 便宜十块 | 三毛不要了', '26011 黑色M×2 ¥178；优惠10.3'],
    ['sale | | 张芳买两件26011黑色M，收一百六', '26011 黑色M×2 ¥178；客户张芳；优惠18；收付full'],
    // Whoever thinks again about one piece takes another in its place, and a hand is one of each size.
    ['sale | 26011 黑色 M 1 | 她试了有点小，要L的', '26011 黑色L×1 ¥89'],
    ['sale | 26011 黑色 M 1 | 还要灰色的', '26011 灰色M×1 黑色M×1 ¥178'],
    ['sale | 26011 黑色 M 1, 26011 灰色 M 1 | 灰色的要S', '26011 灰色S×1 黑色M×1 ¥178'],
    ['sale | 26011 黑色 M 1, 26014 1 | 包不要了，只要T恤 | 给她八十', '26011 黑色M×1 ¥89；优惠9'],
    ['sale | | 王霞拿26012白色一手', '26012 白色S×1 白色M×1 白色L×1 ¥387；客户王霞'],
    // What is handed over may be more than the goods cost.
    ['sale | 26011 黑色 M 1 | 一百现金', '26011 黑色M×1 ¥89；收付full；cash'],
    // The last word on a price holds, and that piece changes which was named.
    ['sale | 26011 黑色 M 1 | 便宜九块，算八十', '26011 黑色M×1 ¥80'],
    ['sale | 26011 黑色 S 1, 26011 灰色 M 1 | 黑色那件也要M', '26011 灰色M×1 黑色M×1 ¥178'],
    ['sale | 26011 黑色 M 1, 26014 1 | T恤不要黑的了，换灰色', '26011 灰色M×1 ¥89；26014 ×1 ¥119'],
    ['sale | 26011 黑色 M 1 | 换成灰色的，L码', '26011 灰色L×1 ¥89'],
    [
      'sale | | 王霞买两件26011黑色M | 她给了两百现金',
      '26011 黑色M×2 ¥178；客户王霞；收付full；cash',
    ],
    ['sale | | 26011，黑色和灰色，都是M两件L一件', '26011 灰色M×2 灰色L×1 黑色M×2 黑色L×1 ¥534'],
    ['sale | 26011 黑色 M 2 | 178收170，现金', '26011 黑色M×2 ¥178；优惠8；收付full；cash'],
    // Who says what stays owed has paid the rest.
    ['sale | 26011 黑色 M 2 | 李丽，打九折，欠一百', '26011 黑色M×2 ¥160.2；客户李丽；收付60.2'],
    [
      'sale | 26011 黑色 M 2 | 付一百，欠七十八，记李丽账上',
      '26011 黑色M×2 ¥178；客户李丽；收付100',
    ],
    // What comes with a discount leaves the price of what stands there.
    ['sale | 26011 黑色 L 2 | 再来一件26011灰色M，打八折', '26011 灰色M×1 黑色L×2 ¥249.2'],
    ['sale | | 26006黑色L一件打九折，26014一个', '26006 黑色L×1 ¥170.1；26014 ×1 ¥119'],
    ['sale | | 26011黑色M两件，运费十五块', '26011 黑色M×2 ¥178；备注运费十五块'],
    [
      'sale | 26011 黑色 M 2, 26014 1 | 李丽，先付一半，剩下的下次给',
      '26011 黑色M×2 ¥178；26014 ×1 ¥119；客户李丽；收付148.5',
    ],
    [
      'sale | 26011 黑色 M 1 | 李丽，打九五折 | 先付一半',
      '26011 黑色M×1 ¥84.55；客户李丽；收付42.28',
    ],
    [
      'sale | 26011 黑色 M 2, 26011 灰色 M 2 | 各加一件 | 少拿一件灰的 | 黑的八十，灰的七十',
      '26011 灰色M×2 黑色M×3 ¥380',
    ],
    ['sale | 26011 黑色 M 1, 26014 2 | 第一个打八折', '26011 黑色M×1 ¥71.2；26014 ×2 ¥238'],
    // What is said of an exchange stays on its side, and a part that is paid lets nobody off the rest.
    [
      'exchange | 退 26014 1, 换 26038 粉色 M 1 | 包九十买的',
      '退 26014 ×1 ¥90；换 26038 粉色M×1 ¥199',
    ],
    [
      'exchange | 退 26011 黑色 M 1, 换 26012 白色 M 1 | 黑的按七十退',
      '退 26011 黑色M×1 ¥70；换 26012 白色M×1 ¥129',
    ],
    ['exchange | 退 26014 1, 换 26067 1 | 再来一个', '退 26014 ×1 ¥119；换 26067 ×2 ¥138'],
    [
      'exchange | 退 26029 米色 M 1, 换 26066 焦糖 M 1 | 马敏，先补三十',
      '退 26029 米色M×1 ¥109；换 26066 焦糖M×1 ¥169；客户马敏；收付30',
    ],
    [
      'sale | 26026 墨绿 L 1 | 刘婷婷，没给钱 | 扫了二百五，九块下次给',
      '26026 墨绿L×1 ¥259；客户刘婷婷；收付250',
    ],
    ['purchase | 26047 卡其 M 4, 26047 焦糖 M 4 | 焦糖的一件都没来', '26047 卡其M×4 ¥196'],
    ['stocktake | | 26128袜子三盒，还有六双散的', '26128 ×36'],
    // For whom it is, and what all of it is, may come late, and 蓝 is the only blue.
    [
      'sale | | 焦糖S一条黑色M两条，都是26064，李丽拿走了，钱没给',
      '26064 焦糖S×1 黑色M×2 ¥267；客户李丽；收付0',
    ],
    ['sale | | 26044白的M，蓝的L', '26044 雾蓝L×1 白色M×1 ¥278'],
    [
      'purchase | | 26006三个颜色，每个码两件',
      '26006 黑色M×2 黑色L×2 黑色XL×2 杏色M×2 杏色L×2 杏色XL×2 卡其M×2 卡其L×2 卡其XL×2 ¥1458',
    ],
    // What was wrong goes with its count, on every screen.
    ['sale | 26011 黑色 M 3 | 不对，黑色L两件', '26011 黑色L×2 ¥178'],
    ['sale | 26015 黑色 28 2 | 说错了，是29一条', '26015 黑色29×1 ¥169'],
    ['exchange | 退 26011 黑色 M 2 | 不对，黑色L两件', '退 26011 黑色L×2 ¥178'],
    ['stocktake | | 26011黑色M五件 | 不对，黑色L五件', '26011 黑色L×5（账面3）'],
    ['sale | 26011 黑色 M 2 | 不对，还有L两件', '26011 黑色M×2 黑色L×2 ¥356'],
    ['sale | 26128 2 | 再加一双，不，加两双', '26128 ×4 ¥48'],
    // Where it may have been more, one choice takes out what stands there.
    ['sale | 26103 白色 M 2 | 算了，拿26041白色M | >1', '26041 白色M×1 ¥69'],
    ['exchange | | 退26103白色M一件 | 说错了，退L一件 | >1', '退 26103 白色L×1 ¥69'],
    // Five stay five.
    ['sale | 26011 黑色 M 5 | 其中两件L', '26011 黑色M×3 黑色L×2 ¥445'],
    ['purchase | | 26011黑色M五件，其中两件L，一件XL', '26011 黑色M×2 黑色L×2 黑色XL×1 ¥200'],
    [
      'purchase | | 26011黑色M五件，其中两件L，26014三个',
      '26011 黑色M×3 黑色L×2 ¥200；26014 ×3 ¥159',
    ],
    // Who says 收 has the money, and "给她" is only what it costs her.
    ['sale | | 李丽，26011黑色M三件 | 收260', '26011 黑色M×3 ¥267；客户李丽；优惠7；收付full'],
    ['sale | | 李丽，26011黑色M三件 | 一共收260', '26011 黑色M×3 ¥267；客户李丽；优惠7；收付full'],
    [
      'sale | | 李丽，26011黑色M三件 | 先付100 | 一共收260',
      '26011 黑色M×3 ¥267；客户李丽；优惠7；收付100',
    ],
    ['sale | | 李丽，26011黑色M三件 | 一共收200定金', '26011 黑色M×3 ¥267；客户李丽；收付200'],
    ['sale | | 李丽，26011黑色M三件 | 她说下午转给我', '26011 黑色M×3 ¥267；客户李丽；收付0'],
    ['sale | | 李丽，26011黑色M三件 | 给她260', '26011 黑色M×3 ¥267；客户李丽；优惠7'],
    [
      'sale | | 李丽，26011黑色M三件 | 收200 | >1',
      '26011 黑色M×3 ¥267；客户李丽；优惠67；收付full',
    ],
    ['sale | | 王霞拿26014一个，上次付了50定金，今天付清', '26014 ×1 ¥119；客户王霞；收付full'],
    [
      'sale | | 李丽，26011黑色M两件 | 付了100，全付的现金，剩下的欠着',
      '26011 黑色M×2 ¥178；客户李丽；收付100；cash',
    ],
    // The next customer takes over nothing, unless it was hers all along.
    [
      'sale | | 王霞拿26011黑色M两件，欠着 | 李丽，26012白色S一件',
      '26011 黑色M×2 ¥178；客户王霞；收付0',
    ],
    ['sale | | 王霞拿26011黑色M两件，欠着 | 不对，是李丽的', '26011 黑色M×2 ¥178；客户李丽；收付0'],
    // The number says which bag it was.
    ['sale | | 草编包卖了一个，26290', '26290 ×1 ¥59'],
    ['sale | | 草编包一个，26128两双', '26290 ×1 ¥59；26128 ×2 ¥24'],
    ['sale | 26011 黑色 M 2 | 周六来取，备注一下', '26011 黑色M×2 ¥178；备注周六来取'],
    ['sale | 26011 黑色 M 2 | 换L，备注一下，周六来取', '26011 黑色L×2 ¥178；备注周六来取'],
    ['purchase | 26012 白色 M 10 | 这批涨了，62一件', '26012 白色M×10 ¥620'],
    ['purchase | | 26018粉色M L各6件，藏青的各3件', '26018 藏青M×3 藏青L×3 粉色M×6 粉色L×6 ¥2124'],
    ['purchase | | 26011黑色10件，M5 L3 XL2', '26011 黑色M×5 黑色L×3 黑色XL×2 ¥400'],
  ])('ends with what was said: %s', async (talk, result) => {
    const outcome = await shop.hold(readTalk(talk))
    expect(outcome.result.join('；'), outcome.answers.join('\n')).toBe(result)
  })

  // Who buys and why changes nothing: it is left aside, and the answer names it.
  it.each([
    ['sale | | 26011黑色M两件，隔壁中学表演用的', '隔壁中学表演', '26011 黑色M×2 ¥178'],
    ['sale | | 26011黑色M两件，袋子要大的', '袋子…大', '26011 黑色M×2 ¥178'],
    ['sale | 26011 黑色 M 2 | 她看不上这个颜色，换成灰色', '看不上', '26011 灰色M×2 ¥178'],
    ['purchaseReturn | 26014 3 | 这三个退给万顺制衣，他们微信退了钱', '微信', '26014 ×3 ¥159'],
  ])('leaves aside what only tells a story: %s', async (talk, aside, result) => {
    const outcome = await shop.hold(readTalk(talk))
    expect(outcome.answers.at(-1)).toContain(`“${aside}”没听懂`)
    expect(outcome.result.join('；')).toBe(result)
  })

  // More than one thing may be meant, or a word is unknown that may change it: nothing is done then.
  it.each([
    'sale | | 26011黑色M两件一百',
    'sale | | 26011黑色M、L两件',
    'sale | | 26011黑色M两件，26012白色S一件，八十',
    'sale | | 26011黑色M两件，其余码八十',
    'sale | | 26011黑色M两件，不给',
    'sale | | 26011黑色M两件，胸针一个',
    'sale | | 26011黑色M两件，一个胸针',
    'sale | | 印花T恤黑色M两件',
    'sale | | 李丽丽要26011黑色M一件',
    'sale | 26006 黑色 L 2, 26005 酒红 M 3 | 再来一件',
    'sale | 26011 黑色 M 2 | 不对，三件',
    'sale | 26011 黑色 M 2, 26014 1 | 八十八给她',
    'sale | 26011 黑色 M 2 | 要L的',
    'sale | 26011 黑色 M 2 | T恤要灰色L',
    'sale | 26128 3 | 送一双26128袜子',
    'sale | | 26128袜子三双，送一双26128袜子',
    'sale | 26128 3 | 送一双',
    'sale | | 26128袜子三双，送一双袜子',
    'sale | 26011 黑色 S 1 | S的也要两件',
    'sale | 26011 黑色 S 1 | S的要两件，收170',
    'sale | 26011 黑色 M 2 | 改一下，两件灰色',
    'sale | 26015 黑色 28 1 | 再加30一条',
    'exchange | | 26011黑色S和灰色S都换M',
    'sale | | 三双袜子，再送一双',
    'purchase | 26011 黑色 M 10 | 厂家又送了两件L',
    'sale | 26011 黑色 M 2 | 不用付了',
    'sale | 26011 黑色 M 2 | 坏的不要',
    'sale | 26011 黑色 M 2 | 一件半价',
    // An amount would be lost, or a price reach goods that weren't named.
    'sale | 26011 黑色 M 2 | 一件八十，一件七十',
    'sale | | 26012白色M一件一百二，一件一百',
    'sale | | 26011黑色M两件，一件半价',
    'sale | | 李丽上次欠的三百也一起付了，26011黑色M两件',
    'sale | | 时尚丽人，26011黑色M五件，上次的300也付了',
    'sale | | 拿件T恤，89',
    // What stands there may have to go, or be another's.
    'sale | 26103 白色 M 2 | 算了，拿26041白色M',
    'stocktake | 26103 白色 M 2 | 说错了，是26041白色M两件',
    'purchase | 26011 黑色 M 10 | 不对，L也是两件',
    'purchase | | 26018粉色M六件L六件，藏青的各三件',
    'sale | 26011 黑色 M 3, 26011 黑色 L 2 | 其中三件L',
    'sale | 26011 黑色 M 5 | 其中一件L一件灰色',
    'sale | 26011 黑色 M 2, 26014 1 | 李丽，剩下的下次给',
    'sale | 26011 黑色 M 2, 26014 1 | 这件有瑕疵，打八折',
    'sale | 26011 黑色 M 2, 26014 1 | 有点脏，打八折',
    'sale | 26128 1 0 | 再来两双',
    'sale | 26011 黑色 M 2 | 一共一百五，再便宜五块',
    'sale | 26011 黑色 M 2, 26014 1 | 张芳，手提包欠着',
    'sale | 26011 黑色 M 2, 26014 1 | 手提包的钱付了，T恤欠着，张芳',
    'exchange | 退 26011 黑色 M 1, 换 26012 白色 M 1 | 都打八折',
    // What was named would stay as it is, or go the other way.
    'sale | 26011 黑色 M 2, 26014 1 | T恤打九折，包也是',
    'purchase | 26014 10, 26011 黑色 M 10 | 26014开错了，付400',
    'exchange | 退 26011 黑色 M 2, 换 26012 白色 M 1 | 只退一件',
    'exchange | 退 26011 黑色 M 1 | 当时送的那双袜子也拿回来了',
    'exchange | 退 26011 黑色 M 1, 换 26012 白色 M 1 | 有点脏，打八折',
    'exchange | 退 26011 黑色 M 1, 退 26011 灰色 M 1 | 这件换成L的',
    'exchange | 退 26007 雾蓝 L 1, 换 26009 雾蓝 L 1 | 只能算两百',
    'exchange | 退 26003 灰色 M 1, 换 26041 灰色 L 1 | 灰的那件算六十',
    'exchange | 退 26062 藏青 M 2, 换 26064 焦糖 M 1 | 还有一条给她退钱',
    'purchase | 26014 10 | 付清了，欠两百',
    'sale | 26011 黑色 M 2, 26014 1 | 李丽，上次还欠三百，这次一起付了',
    'sale | 26011 黑色 M 2, 26014 1 | 一共一百六',
    'sale | 26011 黑色 M 2, 26014 2 | 第二件半价',
    'sale | | 26011黑色M两件，每件八块，没错',
    'sale | 26011 黑色 M 2 | 每件便宜八十',
    'sale | 26011 黑色 M 2 | 打一折',
    'purchase | | K601连衣裙黑色M三件，进价一百五十五卖八十九',
    'sale | | 26014一个，26128袜子两双，一共十五',
    'purchase | 26015 黑色 28 5 | 改成30一条',
    'purchase | 26011 黑色 M 10 | 进价四百',
    'sale | 26011 黑色 S 1, 26011 黑色 M 1 | 就M',
    'sale | 26011 黑色 M 2 | 其中一件八十',
    'sale | 26011 黑色 M 2, 26012 白色 S 2 | 衬衣改成一件，一共一百',
    'sale | 26011 黑色 M 2 | 那件不要了',
    'sale | 26011 黑色 M 2 | 付一百现金，剩下的微信',
    'sale | | 26011黑色M三件，灰色L一件，灰色再加一件',
    'sale | 26011 黑色 M 2 | 不对，再来两件',
    'sale | 26011 黑色 M 2 | 改成L，数量三件',
    'sale | | 26011黑色M一件，26012白色S一件，收一百',
    'sale | 26030 白色 M 1 | 换成酒红',
    'sale | 26011 黑色 M 2 80 | 打九折',
    'sale | 26011 黑色 M 2 | 一件大一号',
    'sale | | 26011黑色M两件，算了',
    'sale | | 26040白色M，26011黑色M，一套两百二',
    'purchase | 26128 5 | 五盒两百',
    'exchange | 退 26011 黑色 M 2 | 退的只有一件，换L',
    'sale | 26011 黑色 M 1 | 再来两件26012白色M，一共两百五',
    'sale | 26011 黑色 M 1 | 张芳今天只带了五十块',
    'sale | | 王霞付五十现金',
    'purchase | | 26011黑色S五件，M五件，灰色',
    'purchase | | 26011灰色M三十一件',
    'purchase | | 套头衫黑色L十件',
    'purchase | | 26012四个颜色M码八件',
    'purchase | 26011 灰色 M 2 | 其余码各四件',
    'purchase | | 26011黑色M十件三十进价三十五',
    'exchange | 退 26011 黑色 M 1, 26011 灰色 L 1 | 颜色拿错了，新的也要黑色',
    'exchange | | 26011黑色M换L两件',
    'exchange | 退 26011 黑色 M 1 | 不要了',
    'exchange | 退 26012 白色 M 1 | 先退她五十',
    'exchange | 退 26012 白色 M 1 | 退她一百，剩下的记着',
    'exchange | 退 26011 黑色 M 2 | 换灰色，都要L',
    'exchange | 退 26012 白色 M 1, 换 26011 黑色 M 1 | 不退钱',
    'exchange | 退 26011 黑色 M 1 | 换L，换XL',
    'exchange | | 26011黑色M换26012白色M，没有差价',
    'exchange | | 26011黑色M换26012白色M，一样价',
    'stocktake | 26011 黑色 M 3 | L没数',
    'stocktake | 26011 黑色 M 3 | XL改为零',
    'stocktake | 26014 5 | 仓库三个',
    'stocktake | 26014 5 | 丢了一个',
    'stocktake | 26005 酒红 M 6, 26005 鹅黄 M 2 | L没有',
    'stocktake | 26005 酒红 M 6 | 酒红没有',
    'stocktake | | 26011灰色M五件，黑色L两件，其他码都没了',
    'transfer | | 去东街要两件26011黑色M',
    'transfer | | 跟东街分店要26011黑色M两件',
    'transfer | | 东街分店拿来26011黑色M两件',
  ])('ends with a question: %s', async (line) => {
    const talk = readTalk(line)
    const { result } = await shop.hold({ ...talk, sentences: [] })
    const outcome = await shop.hold(talk)
    expect(outcome.answers.at(-1)).toMatch(/^\?/)
    expect(outcome.result).toEqual(result)
  })
})
