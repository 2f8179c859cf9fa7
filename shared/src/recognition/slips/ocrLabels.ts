import { wordList } from '../text/wordList'
import {
  PURCHASE_OCR_FIELD_LABEL_CORRECTIONS,
  PURCHASE_OCR_HANGTAG_EXTRA_LABELS,
} from './slipHeaderNames'

/** Words printed in front of a value on a hang tag. A value ends where the next of them begins. */
export const OCR_FIELD_LABELS: ReadonlySet<string> = new Set([
  ...wordList(`
    颜色, 色号, 执行标准, 尺码, 码数, 码号, 号码, 款号, 等级, 货号, 品牌, 品名, 安全类别,
    安全技术类别, 商品名称, 检验员, 条形码, 成份, 成分, 材质, 电话, 标签类型, 产地, 厂址, 规格,
    型号, 地址, 洗涤说明, 面料成分, 检验, 零售价, 产品等级, 质量等级, 鞋型, 面料, 生产商, 品牌英文,
    厂名, 统一零售价, 价格, 建议零售价, 证件类型, 价格单位, 产品名称, 里料成分, 制造商,
    全国统一零售价, 产品类型, 备注, 面料成份, 鞋面材质, 品牌标语, 号型, 里布成分, 里料, 鞋底材质,
    质检员, 维护方法, 商标, 底材, 面布成分, 洗涤方式, 洗涤方法, 安全标准, 商品类型, 类别, 单位,
    检查工号, 生产厂家, 检验合格证, 帮材, 条形码下方编码, 类型, 标准, 品牌拼音, 填充物, 名称, 鞋面,
    鞋底, 鞋垫, 鞋内, 帮面材质, 底料, 洗涤标准, 二维码, 条码, 工号, 检验编号, 检验员编号,
    全国统一售价, 统一价, RMB, 保养说明, 产品标准, 温馨提示, 热线电话, 生产日期, 保质期, 注意事项,
    商品编号, 厂家, 安全技术标准, 尺码标准, 洗水说明, 产品质量等级, 检验合格证明, 条形码下方数字,
    条形码下方文字, 条形码下方编号, 品牌网址, 商品图片, 英文描述, 附加信息, 检验结果, 证书类型,
    品类, 经销商, 地区, 标识, 性别, 符合标准, 洗涤标识, 洗涤图标, 出产地, 产址, 生产地址, 公司名称,
    制作商, 商品款号, 产品类别, 产品分类, 品牌标识, 漂洗方式, 里层, 里层成分, 里层成份, 面成份,
    底布成分, 底料成分, 成分含量, 成份含量, 复合底料成份, 可直接接触皮肤, 安全执行标准,
    产品安全类别, 安全技术要求类别, 其他信息, 其他标准, 毛衣成份, 底材/等级, 鞋面材料, 鞋底材料,
    帮面材料, 品牌/系列, 品牌／系列, 底材／等级, 品牌/店铺名称, 品牌／店铺名称, 品牌/标语,
    品牌／标语, 成分/洗涤说明, 成分／洗涤说明
  `),
  ...PURCHASE_OCR_HANGTAG_EXTRA_LABELS.fieldCut,
  ...PURCHASE_OCR_HANGTAG_EXTRA_LABELS.itemNo,
  ...PURCHASE_OCR_FIELD_LABEL_CORRECTIONS,
])

/** The longest label wins where several begin at the same place: 商品名称 before 名称. */
export function buildOcrFieldLabelAlternation(labels: readonly string[]): string {
  return [...labels]
    .sort((a, b) => b.length - a.length)
    .map((label) => label.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
    .join('|')
}

export function buildHangtagFieldExtractionRegexes(labels: readonly string[]): {
  readonly labelPattern: RegExp
  readonly valuePattern: RegExp
} {
  const alternation = buildOcrFieldLabelAlternation(labels)
  return {
    labelPattern: new RegExp(alternation),
    valuePattern: new RegExp(`(?:${alternation})[:：]?\\s*([^:：\\s]\\S*)`),
  }
}
