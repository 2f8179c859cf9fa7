/*
 * Follows slips, written as short strings, from table cells to the goods that would be bought and
 * the messages the user gets. toTable builds the columns and cells by hand, without any layout
 * from a photograph, and hands them to toOcrTable; readSlip then runs parsePurchaseOcrTable and
 * buildPendingOcrRows on the result and flattens everything to a list of strings. The large table
 * of cases compares that whole list, so a message too many fails as surely as one that is missing.
 * The last test joins two pages before parsing, to see that doubts stay with their goods.
 */
import { expect, test } from 'vitest'
import { parsePurchaseOcrTable } from '../../recognition/slips/parseSlip'
import { buildPendingOcrRows } from '../../recognition/slips/pendingRows'
import { joinSlipPages } from '../../recognition/slips/tableMatrix'
import { toOcrTable } from './slipTable'

/** What is bought of a slip whose cells stand between bars, doubtful ones behind a ~, and all that the user is told. */
function readSlip(...lines: readonly string[]) {
  const parsed = parsePurchaseOcrTable(toTable(lines))
  // One string for each product: code, pieces × price, then colour, size and pieces of each part
  // without spaces between them. So 251 is one piece of size 25, and 红M/382 is two pieces of 红 in
  // size M/38. Names that begin with 不分 are left out. A price that could not be read shows as
  // ×undefined, which the cases below expect literally.
  const bought = buildPendingOcrRows(parsed, () => '').map((row) =>
    [
      row.productCode,
      `${row.quantity}×${row.unitPrice}`,
      ...row.skuBreakdown.map(({ colorName, sizeName, quantity }) =>
        [colorName, sizeName, quantity].filter((part) => !/^不分/.test(String(part))).join(''),
      ),
    ].join(' '),
  )
  // Only doubtful text is told by its message, because that names the column and the text in
  // question. Other issues are told by their code, so their wording may change without touching
  // the cases.
  const issues = parsed.items.flatMap((line) =>
    line.issues.map(({ code, message }) => (code === 'DOUBTFUL_TEXT' ? message : code)),
  )
  // Many slips below have no 金额 column, and this notice would otherwise have to be repeated in
  // each of their expectations.
  const told = parsed.warnings.filter((warning) => !warning.startsWith('未找到金额列'))
  // The order matters to the cases: goods first, then the issues of all lines, then the warnings
  // of the whole slip.
  return [...bought, ...issues, ...told]
}

function toTable(lines: readonly string[]) {
  // Splitting keeps empty cells: '|黑|2|' becomes '', '黑', '2' and ''. A text can therefore not
  // contain a bar itself.
  const [header = [], ...rows] = lines.map((line) => line.split('|'))
  // Every column and cell gets the same empty place. Columns are told apart by their order alone,
  // so these cases say nothing about positions on paper.
  const place = { left: 0, right: 0, top: 0, bottom: 0 }
  const columns = header.map((text) => ({ ...place, header: text }))
  // Going by the header and not by the row gives each row the same width. The lone '共3件' below
  // four headers gets three missing cells after it, and anything beyond the last header would be
  // dropped.
  const cells = rows.map((row) =>
    header.map((_, column) => {
      const text = row[column] ?? ''
      const isDoubtful = text.startsWith('~')
      // An empty cell is undefined, as where nothing was found on the paper, and not a cell with
      // empty text. The mark is taken off, so '~K4' arrives as K4 with isDoubtful set. Confidence
      // is 1 for doubtful cells too; the flag alone carries the doubt.
      return text ? { ...place, text: text.replace('~', ''), confidence: 1, isDoubtful } : undefined
    }),
  )
  return toOcrTable({ columns, rows: cells }, 0)
}

// Each case is a name for the title, the slip with its header line first, and the list that
// readSlip must give. Several slips hold a line that is settled and a similar one that is not. Two
// doubtful strokes are read as 11 where 11 × 50 = 550 stands beside them, but not beside 600,
// where the quantity becomes 0 and the user is asked. Likewise 红/3，黑/5 is taken without a word
// where 8 × 10 = 80 confirms it, and told as doubtful where the amount is missing.
test.each<[name: string, slip: readonly string[], read: readonly string[]]>([
  [
    'sizes that are rare',
    ['款号|25|26|31|单价', 'K1|1||2|50', 'K2|3|||60'],
    ['K1 3×50 251 312', 'K2 3×60 253'],
  ],
  ['heights', ['款号|155|165|175|单价', 'K1|1|2|3|50'], ['K1 6×50 1551 1652 1753']],
  ['sizes with a word', ['款号|S码|均码|单价', 'K1|1||50', 'K2||2|50'], ['K1 1×50 S1', 'K2 2×50']],
  [
    'pieces that were read as a part of their size',
    ['款号|颜色|尺码|单价', 'K1|红|M2|50', '|军绿|~M/XLS|'],
    [
      'K1 2×50 红M2 军绿M/XLS0',
      '尺码 M2 看不清，请核对',
      '尺码 M/XLS 看不清，请核对',
      'INVALID_QUANTITY',
      'K1：尺码 M/XLS 不止一种，请核对',
    ],
  ],
  ['one size', ['款号|颜色|均码|单价', 'K1|红|2|50'], ['K1 2×50 红2']],
  [
    'pieces that stand with their colour',
    ['款号|颜色|S|M|单价', 'K1|红|1||50', '|黑2|||'],
    ['K1 1×50 红S1', '颜色 黑2 与数量不符，请核对', 'K1：没有识别到件数，请核对'],
  ],
  [
    'a price for all colours of a style',
    ['款号|颜色|数量|单价', 'K1|红|1|50', '|黑|2|', 'K2|红|3|60'],
    ['K1 3×50 红1 黑2', 'K2 3×60 红3'],
  ],
  [
    'a price that was overlooked among others',
    ['款号|颜色|数量|单价', 'K1|红|1|50', '|黑|2|', '|白|3|60'],
    ['K1 6×50 红1 黑2 白3', 'INVALID_PRICE'],
  ],
  [
    'a colour that was misread as a size',
    ['款号|红|1|白|单价', 'K1|2|3||50'],
    [
      'K1 5×50 红2 13',
      '颜色 1 看不清，请核对',
      'K1：1 行没有识别到颜色，请核对',
      'K1：1 行没有识别到尺码，请核对',
    ],
  ],
  [
    'a column for each colour',
    ['款号|红|米白|粉色|灰绿色|单价', 'K1|1|2|||50', 'K2||3|4|5|60'],
    ['K1 3×50 红1 米白2', 'K2 12×60 米白3 粉色4 灰绿色5'],
  ],
  [
    'a colour whose pieces were overlooked',
    ['款号|颜色|数量|单价', 'K1|红|1|50', '|黑||50', 'K2|白|3|60'],
    ['K1 1×50 红1 黑0', 'K2 3×60 白3', 'INVALID_QUANTITY'],
  ],
  [
    'codes that count up',
    ['款号|数量|单价', 'K98|1|50', 'K99|2|60', 'K100|3|70'],
    ['K98 1×50', 'K99 2×60', 'K100 3×70'],
  ],
  [
    'codes of several forms',
    ['款号|数量|单价', 'C187|1|50', '2901|2|60', 'C31|3|70'],
    ['C187 1×50', '2901 2×60', 'C31 3×70'],
  ],
  [
    'numbered lines',
    ['编号|品名及规格|数量|单价', '1|K12卫衣|3|50', '2|K13长裤|2|60'],
    ['K12卫衣 3×50', 'K13长裤 2×60'],
  ],
  [
    'codes that only count',
    ['款号|品名|数量|单价', '1|K12卫衣|3|50', '2|K13长裤|2|60'],
    ['K12卫衣 3×50', 'K13长裤 2×60'],
  ],
  [
    'headers of other words',
    ['品名|型号|花色|小码|M/38|数量|单价', '卫衣|K12|红|1|2|3|50'],
    ['K12__卫衣 3×50 红小码1 红M/382'],
  ],
  [
    'two prices',
    ['款号|数量|单价', 'K1|3|45/48', 'K2|3|45 42'],
    ['K1 3×undefined', 'K2 3×undefined', 'INVALID_PRICE', 'INVALID_PRICE'],
  ],
  [
    'sizes that don’t rise',
    ['款号|36|27|28|单价', 'K1|1||2|50', 'K2||3||60'],
    ['K1 3×50 361 282', 'K2 3×60 273', '尺码 36 可能看错了，请核对'],
  ],
  [
    'a size that comes twice',
    ['款号|M|XL|XL|单价', 'K1|1||2|50'],
    ['K1 3×50 M1 XL2', '尺码 XL 可能看错了，请核对'],
  ],
  [
    'codes of another form',
    [
      '款号|名称|数量|单价',
      'K120|卫衣|1|50',
      'K1301|长裤|2|60',
      'K140|T恤|3|70',
      '运费|||9',
      'K150||4|80',
    ],
    [
      'K120__卫衣 1×50',
      'K1301__长裤 2×60',
      'K140__T恤 3×70',
      'K150 4×80',
      '款号 K1301 可能看错了，请核对',
      '运费 9：不是商品，没有带入',
    ],
  ],
  [
    'a digit of a code that was read as a letter',
    ['款号|数量|单价', 'K120|1|50', 'KS14|2|60', 'K331|3|70', 'K402|4|80'],
    ['K120 1×50', 'K514 2×60', 'K331 3×70', 'K402 4×80', '款号 KS14 可能看错了，请核对'],
  ],
  [
    'a name that was found together with its code',
    ['款号|名称|数量|单价', 'K120卫衣||1|50'],
    ['K120卫衣 1×50', '款号 K120卫衣 可能看错了，请核对'],
  ],
  [
    'a code among the names',
    ['款号|名称|数量|单价', 'K120|卫衣|1|50', '|7403衬衫|2|60', 'K140|T恤|3|70', 'K150|长裤|4|80'],
    [
      'K120__卫衣 1×50',
      '7403衬衫 2×60',
      'K140__T恤 3×70',
      'K150__长裤 4×80',
      '名称 7403衬衫 可能看错了，请核对',
    ],
  ],
  ['commas', ['款号|数量|单价', 'K1|3|72,5', 'K2|3|1,280'], ['K1 3×72.5', 'K2 3×1280']],
  ['colours with pieces', ['款号|颜色|数量|单价', 'K1|红3黑5|8|10'], ['K1 8×10 红3 黑5']],
  ['colours in any column', ['款号|明细|单价|金额', 'K1|红/3，黑/5|10|80'], ['K1 8×10 红3 黑5']],
  [
    'doubtful colours that add up',
    ['款号|明细|单价|金额', 'K1|~红/3，黑/5|10|80', 'K2|~红/3，黑/5|10|'],
    ['K1 8×10 红3 黑5', 'K2 8×10 红3 黑5', '颜色 红/3,黑/5 看不清，请核对'],
  ],
  ['colours as quantity', ['款号|数量|单价|金额', 'K1|红3黑5|10|80'], ['K1 8×10 红3 黑5']],
  ['sizes with pieces', ['款号|尺码|数量|单价', 'K1|S2 M3|5|10'], ['K1 5×10 S2 M3']],
  [
    'sizes that stand with their pieces',
    ['款号|颜色|尺码/件数|单价', 'K1|红|M1 XL5|10', '|黑|S2|', 'K2|白|L3|20'],
    [
      'K1 8×10 红M1 红XL5 黑S2',
      'K2 3×20 白L3',
      '尺码 M1 XL5 看不清，请核对',
      '尺码 S2 看不清，请核对',
      '尺码 L3 看不清，请核对',
    ],
  ],
  [
    'colours whose pieces can’t be read, below a header that was misread',
    ['款号|颜色败重|单价', 'K1|红? 黑5|10'],
    ['K1 5×10 红0 黑5', 'INVALID_QUANTITY', '颜色 红? 黑5 看不清，请核对'],
  ],
  [
    'colours that don’t add up',
    ['款号|颜色|数量|单价', 'K1|红3黑5|9|10'],
    ['K1 9×10', '颜色 红3黑5 与数量不符，请核对'],
  ],
  [
    'quantities that are none',
    ['款号|数量|单价', 'K1|3+2|10', 'K2|3手|10'],
    ['K1 0×10', 'K2 0×10', 'INVALID_QUANTITY', 'INVALID_QUANTITY'],
  ],
  ['packs', ['款号|数量|单价', 'K1|2包(12件)|10', 'K2|3包×12|10'], ['K1 12×10', 'K2 36×10']],
  [
    'returns',
    ['款号|数量|单价|退货', 'K1|退2|10|', 'K2|5|10|2', '以下退货|||', 'K3|3|10|'],
    ['K2 5×10', 'K3 3×10', 'SUSPECTED_RETURN_PREFIX', 'K2 备注：退 2 件', '第2行: 检测到退货行'],
  ],
  [
    'sizes that agree with the quantity, and not with the amount',
    ['款号|S|M|数量|单价|金额', 'K1|1|2|3|53|174'],
    ['K1 3×53 S1 M2', 'K1：各尺码共 3 件，与单据合计不符，请核对'],
  ],
  [
    'a size that can’t be read',
    ['款号|S|M|单价', 'K1|3+2|2|53'],
    ['K1 2×53 S0 M2', 'INVALID_QUANTITY'],
  ],
  [
    'lines whose size was overlooked',
    ['款号|颜色|尺码|数量|单价', 'K1|红|M|2|10', 'K1|黑||3|10'],
    ['K1 5×10 红M2 黑3', 'K1：1 行没有识别到尺码，请核对'],
  ],
  [
    'colours and sizes in one column',
    ['款号|规格|数量|单价', 'K1|红色/M|3|10', 'K1|黑L|2|10', 'K2|S/M|4|10', 'K3|SML|3|10'],
    [
      'K1 5×10 红色M3 黑L2',
      'K2 4×10 S/M4',
      'K3 3×10 SML3',
      'K2：尺码 S/M 不止一种，请核对',
      'K3：尺码 SML 不止一种，请核对',
    ],
  ],
  [
    'goods whose prices stand in a column of another name',
    ['款号|S|M|30单价', 'K1|1|2|38', 'K2||3|单价：40 货号：2'],
    [
      'K1 3×undefined S1 M2',
      'K2 3×undefined M3',
      'INVALID_PRICE',
      'INVALID_PRICE',
      'INVALID_PRICE',
      'K1 备注：30单价：38',
      'K2 备注：30单价：单价:40 货号:2',
    ],
  ],
  [
    'what is left of a ruled line in place of a code',
    ['款号|颜色|数量|单价', 'K12|红|1|50', 'L|黑|2|', 'K13|白|3|60'],
    ['K12 3×50 红1 黑2', 'K13 3×60 白3'],
  ],
  [
    'a spot where a price would be repeated',
    ['款号|颜色|数量|单价', 'K12|红|1|50', '|黑|2|', '|白|3|?', 'K13|白|3|60', '|灰|2|'],
    ['K12 6×50 红1 黑2 白3', 'K13 5×60 白3 灰2', 'INVALID_PRICE'],
  ],
  ['heights of children', ['款号|90|95|100|单价', 'K1|1|2|3|50'], ['K1 6×50 901 952 1003']],
  [
    'doubtful ditto marks below two codes',
    ['款号|颜色|数量|单价', 'K121|红|1|50', '~11|黑|2|50', 'K125|红|3|42', '~11|黑|4|42'],
    ['K121 3×50 红1 黑2', 'K125 7×42 红3 黑4', '款号 11 看不清，请核对', '款号 11 看不清，请核对'],
  ],
  [
    'a doubtful price of goods with a note before their code',
    ['款号|数量|单价', '(新)K1|1|~50'],
    ['K1 1×50', '单价 50 看不清，请核对'],
  ],
  [
    'two strokes that the sums of their line confirm',
    ['款号|数量|单价|金额', 'K1|~=|50|550', 'K2|~=|50|600'],
    ['K1 11×50', 'K2 0×50', 'INVALID_QUANTITY', 'AMOUNT_MISMATCH', '数量 = 看不清，请核对'],
  ],
  [
    'a price that may lack its point',
    ['款号|数量|单价', 'K1|1|50', 'K2|1|65', 'K3|1|895'],
    ['K1 1×50', 'K2 1×65', 'K3 1×895', '单价 895 可能看错了，请核对'],
  ],
  [
    'amounts that can’t be read',
    ['款号|数量|单价|金额', 'K1|3|10|3O/', 'K2|3|10|-'],
    ['K1 3×10', 'K2 3×10', 'K1 金额 3O/ 无法识别，请核对'],
  ],
  [
    'tables side by side',
    [
      '款号|颜色|数量|单价|款号|颜色|数量|单价',
      'K1|红3黑5|8|10||蓝|1|10',
      'K2|白|2|10|K3|红|2|10',
      'K2|黑|2|10||||',
    ],
    ['K1 8×10 红3 黑5', 'K2 5×10 白2 黑2 蓝1', 'K3 2×10 红2'],
  ],
  [
    'tables side by side that count and name otherwise',
    ['编号|件数|拿货价|编号|颜色|S|M|拿货价', 'K11|1|10|K31|红|1|2|30', 'K12|2|20||黑|3||30'],
    ['K11 1×10', 'K12 2×20', 'K31 6×30 红S1 红M2 黑S3'],
  ],
  [
    'gifts and packaging among codes',
    ['款号|名称|颜色|数量|单价', 'K11|卫衣|红|1|50', '|帽子|红|2|', '|围巾||3|0', '木架|||1|60'],
    [
      'K11__卫衣 1×50 红1',
      '帽子 2×undefined 红2',
      '围巾 3×0',
      '木架 1×60',
      'INVALID_PRICE',
      '款号 看不清，请核对',
      '款号 看不清，请核对',
      '款号 木架 看不清，请核对',
    ],
  ],
  [
    'ditto marks in place of prices',
    ['款号|颜色|数量|单价', 'K100|红|1|50', 'K100|黑|2|11', 'K101|白|3|〃'],
    ['K100 3×50 红1 黑2', 'K101 3×50 白3', '单价 〃 看不清，请核对'],
  ],
  [
    'repeated codes',
    ['款号|名称|颜色|数量|单价', 'K100|卫衣|红|1|5', '11|ll|黑|2|5', '〃|〃|蓝|3|5', '||绿|4|5'],
    ['K100__卫衣 10×5 红1 黑2 蓝3 绿4'],
  ],
  [
    'codes above their colours',
    ['款号|数量|单价', 'K100 卫衣||', '红 M|1|5', '黑L|2|5', 'K101||', '110-120|3|6', 'K102|4|7'],
    ['K100 卫衣 3×5 红M1 黑L2', 'K101 3×6 110-1203', 'K102 4×7'],
  ],
  [
    'codes with their price above their colours',
    [
      '款号/颜色|数量|单价|备注',
      'K100||50|新款',
      '红|1||',
      '黑|||',
      'K101||60|',
      '焦糖|3||',
      '多谢惠顾|||',
    ],
    ['K100 1×50 红1 黑0', 'K101 3×60 焦糖3', 'INVALID_QUANTITY', 'K100 备注：新款', '多谢惠顾'],
  ],
  [
    'a doubtful colour below its code',
    ['款号|数量|单价', 'K100||50', '焦糖|1|', '~黑|2|', 'K101||60', '米白|3|'],
    ['K100 3×50 焦糖1 黑2', 'K101 3×60 米白3', '款号 黑 看不清，请核对'],
  ],
  [
    'codes above lines with sizes, and what is misread among them',
    [
      '货号颜色|S|M|单价',
      '~K100|||50',
      '红|1|2|',
      '日|3||',
      '|-||60',
      '黑||4|',
      'K102|||70',
      '白|5||',
    ],
    [
      'K100 6×50 红S1 红M2 日S3',
      '? 4×60 黑M4',
      'K102 5×70 白S5',
      '货号 K100 看不清，请核对',
      '颜色 日 看不清，请核对',
      '款号 看不清，请核对',
    ],
  ],
  [
    'a colour that has lost the code above it',
    ['款号|数量|单价', 'K100|1|50', '粉H|2|60'],
    ['K100 1×50', '粉H 2×60', '颜色 粉H 看不清，请核对'],
  ],
  [
    'charges',
    ['款号|数量|单价|金额', 'K1|2|10|20', '运费|1|35|35', '优惠|||5', '合计|3||50'],
    ['K1 2×10', '运费 35：不是商品，没有带入', '优惠 5：不是商品，没有带入'],
  ],
  [
    'deposits, and pieces below their code',
    ['款号|S|M|单价', 'K100|||50', '红|1|2|', '押金||20|', 'K101|||', '|3|1|', '衣架押金|8||5'],
    [
      'K100 3×50 红S1 红M2',
      'K101 4×undefined S3 M1',
      'INVALID_PRICE',
      'INVALID_PRICE',
      '押金 20：不是商品，没有带入',
      '衣架押金 40：不是商品，没有带入',
    ],
  ],
  [
    'a wrong total',
    ['款号|数量|单价|金额', 'K1|58|10|580', '合计|62||3121'],
    ['K1 58×10', '单据合计 62 件 ¥3121，识别到 58 件 ¥580，请核对'],
  ],
  [
    'a total whose word stands lower, and sums in between',
    [
      '款号|颜色|数量|单价|金额',
      'K1|红|2|10|20',
      '小计||2||20',
      'K2|红|1|9|9',
      '||3||29',
      '合计||||',
    ],
    ['K1 2×10 红2', 'K2 1×9 红1'],
  ],
  [
    'totals in other words',
    [
      '款号|颜色|数量|单价|金额',
      'K1|红|2|10|20',
      '本页合计||1||10',
      '总 数||2||20',
      '合 计||2||25',
    ],
    ['K1 2×10 红2', '单据合计 2 件 ¥25，识别到 2 件 ¥20，请核对'],
  ],
  [
    'the goods of one code over two pages',
    ['款号|颜色|数量|单价', 'K1|红|2|10', '|共2页||', '|黑|1|10', '共3件'],
    ['K1 3×10 红2 黑1'],
  ],
  [
    'units that hold several',
    ['款号|数量|单位|单价|金额', 'K1|1|打|120|120', 'K2|2|件|10|20'],
    ['K1 0×120', 'K2 2×10', 'INVALID_QUANTITY', 'AMOUNT_MISMATCH'],
  ],
  [
    'colours and sizes in a column that names both',
    ['款号|颜色/尺码|数量|单价', 'K1|黑色 M|3|10', 'K2|黑/白|4|10'],
    ['K1 3×10 黑色M3', 'K2 4×10 黑/白4', 'K2：颜色 黑/白 不止一种，请核对'],
  ],
  [
    'columns of other words, and remarks',
    ['款号|单位|拿货|单价|材质|备注', 'K1|件|2|10|棉|欠2件', '谢谢惠顾|||||', '承前页||||500|'],
    ['K1 2×10', 'K1 备注：欠2件 材质：棉', '谢谢惠顾'],
  ],
  [
    'ones that were read as lying strokes',
    ['款号|S|M|数量|单价|金额', 'K1|-|2|3|10|30', 'K2||二|11|10|110', 'K3|-|2|2|10|20'],
    ['K1 3×10 S1 M2', 'K2 11×10 M11', 'K3 2×10 M2'],
  ],
  [
    'the pieces of a size that were found beside the colour',
    ['款号|颜色|S|M|数量|单价', 'K1|红|1|||50', 'K2|黑1||2||60'],
    ['K1 1×50 红S1', 'K2 2×60 M2', '颜色 黑1 与数量不符，请核对'],
  ],
  [
    'digits that were crossed out',
    ['款号|数量|单价', 'K100|子2|5', 'K101|3|6'],
    ['K100 0×5', 'K101 3×6', 'INVALID_QUANTITY'],
  ],
])('%s are read or told', (_name, slip, read) => {
  // The whole list has to match, in order. That also tests silence: a price left empty below 50 is
  // repeated for the next colour without a message, but once another colour of the same code costs
  // 60, the empty one must give INVALID_PRICE. A dash counts as one piece where 1 + 2 makes the
  // written 3, and as none where the 2 beside it is already the whole quantity. A change that adds
  // a helpful warning will therefore show up here in many cases at once.
  expect(readSlip(...slip)).toEqual(read)
})

// Each line of headers has its own rival numbers, such as what was ordered, returned or packed
// together. The second is the one to buy by: 本次发货, 实销, 总件数 and 件数.
test.each([
  '订货数|本次发货|欠货|单价',
  '拿货|实销|退货数|批发价(元)',
  '手数|总件数|每手件数|单价/件',
  '色数|件数|吊牌价|单价',
])('of the columns %s the second counts what came', (headers) => {
  // The numbers 9, 7 and 2 all differ, so the 7 shows which column was taken. Only the bought line
  // is looked for, since the other columns may add remarks or issues of their own.
  expect(readSlip(`款号|${headers}`, 'K1|9|7|2|10')).toContain('K1 7×10')
})

test('a doubt stands beside its goods on whatever page', () => {
  // toOcrTable numbers the rows of its doubts from 1 on each page, so the doubt about K4 belongs
  // to row 2 of the second page. Unless joining moves it on by the two rows of the first page, it
  // would end up beside K2.
  const pages = [
    toTable(['款号|数量|单价', 'K1|1|50', 'K2|2|60']),
    toTable(['款号|数量|单价', 'K3|3|70', '~K4|4|80']),
  ] as const
  const rows = buildPendingOcrRows(parsePurchaseOcrTable(joinSlipPages(pages)), () => '')
  // Counting issues for every product shows both that K4 keeps its doubt and that no other line
  // has taken it over or received a copy.
  expect(rows.map(({ productCode, issues }) => [productCode, issues.length])).toEqual([
    ['K1', 0],
    ['K2', 0],
    ['K3', 0],
    ['K4', 1],
  ])
})
