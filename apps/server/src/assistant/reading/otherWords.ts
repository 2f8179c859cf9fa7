/** Particles, dialect and slips of the eye, in the words that the other tables know. */

const SAME: readonly (readonly [said: RegExp, plain: string])[] = [
  [/[啦咯喽](?!啦)/g, '了'],
  [/[噢喔]/g, '哦'],
  [/侬/g, '你'],
  [/今朝/g, '今天'],
  [/如今/g, '现在'],
  [/现[钱钞]/g, '现金'],
  [/当中(?=[一两三四五六七八九十\d]+[件条个])/g, '其中'],
  [/一模一样/g, '一样'],
  // "看花眼了", "扫岔了" and "眼睛花了，是26066"
  [/([看听说讲扫数记点拿])(?:(?:花了?眼|走眼)了?|[岔串]了)/g, '$1错了'],
  // "再弄两条"
  [/弄(?=[一两三四五六七八九十\d]+[件条个双套])/g, '拿'],
  [/(?:我|老?眼睛?)*(?:眼睛?花|眼花)了?/g, '看错了'],
  [/讲错/g, '说错'],
  [/呢…+(?:找到了?[，,])?/g, '呢，'],
  [/卖脱/g, '卖掉'],
  [/从(?=(?:[\dX]*[SML]|\d\d)[码号]?[到至].*[各每])/gi, ''],
  // "俩色", and "三只颜色"
  [/俩(?=[个种只]?(?:颜?色|尺?码|[款样]))/g, '两'],
  [/仨(?=[个种只]?(?:颜?色|尺?码|[款样]))/g, '三'],
  [/(?<=[两三四五])只(?=颜色|尺?码)/g, '个'],
  // "慵懒那款短袖"
  [
    /(?<=[\u4e00-\u9fff]{2})(?<!刚才|[前后上下][面头]|[这那]边)那款(?=[\u4e00-\u9fff]{0,3}[裤裙包衫衣恤袖套装])/g,
    '',
  ],
  [/(其[他它余])的?码(?!数)/g, '$1尺码'],
]
/** What is written into a field stays as it was said. */
const WRITTEN = /备注|[注写标]明|标注|说明/

export function useKnownWords(text: string): string {
  if (WRITTEN.test(text)) return text
  return SAME.reduce((said, [other, known]) => said.replace(other, known), text)
}
