/** What the model reads about the card tools: examples, hints after a mistake, and its instructions. */

export const ANALYTICS_METRICS_CARD_EXAMPLE = {
  title: '近30天经营概况',
  summary: '当前门店核心指标',
  metrics: [
    { label: '销售额', value: '12,000' },
    { label: '销售件数', value: '320' },
  ],
}

/** Not for the model: the tool takes compared figures as `compareMetrics`. */
export const ANALYTICS_METRICS_COMPARE_EXAMPLE = {
  title: '本月 vs 上月销售对比',
  summary: '核心指标变化',
  baselineLabel: '上月',
  currentLabel: '本月',
  metrics: [
    { label: '销售额', baseline: '10,000', current: '12,000', deltaPercent: '+20.0%' },
    { label: '销售件数', baseline: 280, current: 320, deltaPercent: '+14.3%' },
  ],
}

/**
 * Each row names its fields by the `key` of a column. `qty` is a plain number and `amount` a text
 * with a thousands separator, since a cell may hold either.
 */
export const ANALYTICS_LIST_CARD_EXAMPLE = {
  title: '畅销款 TOP10',
  summary: '按款号汇总销量与金额',
  variant: 'rows',
  columns: [
    { key: 'product_code', label: '款号', align: 'left' },
    { key: 'qty', label: '销量', align: 'right' },
    { key: 'amount', label: '金额', align: 'right' },
  ],
  rows: [
    { product_code: '117-01', qty: 120, amount: '4,800' },
    { product_code: '117-02', qty: 95, amount: '3,800' },
  ],
}

/**
 * The points carry numbers, not texts: a chart value such as '980' is a fault, although a metric
 * may be written that way.
 */
export const ANALYTICS_CHART_CARD_EXAMPLE = {
  title: '近30天销售趋势',
  summary: '按日汇总净销售额',
  kind: 'line',
  series: [
    { label: '07-01', value: 1200 },
    { label: '07-02', value: 980 },
  ],
}

/**
 * The examples are serialised on each call, so an edit to one changes the hint word for word.
 * `insight` names its fields instead of showing an example, and a card type without a case of its
 * own, such as 'decision', gets the general request to follow the schema.
 */
export function buildAnalyticsCardToolValidationHint(cardType: string): string {
  switch (cardType) {
    case 'metrics':
      return `metrics 合法示例：${JSON.stringify(ANALYTICS_METRICS_CARD_EXAMPLE)}`
    case 'list':
      return `list 合法示例：${JSON.stringify(ANALYTICS_LIST_CARD_EXAMPLE)}`
    case 'chart':
      return `chart 合法示例：${JSON.stringify(ANALYTICS_CHART_CARD_EXAMPLE)}`
    case 'insight':
      return 'insight 必填 summary；recommendations/caveats 可选'
    default:
      return '请按工具 schema 修正参数后重试'
  }
}

/**
 * The constant stands further down the module, so this may be called only once the module has
 * finished loading; a call during loading would throw.
 */
export function buildAnalyticsCardOutputProtocolPrompt(): string {
  return CARD_TOOLS_SECTION
}

/**
 * The text is a template literal, so each backtick meant for the model is escaped; a bare one
 * would end the string. Field names here have to match the arguments that the card builders take,
 * for instance `compareMetrics` rather than the `groups` of the finished card.
 */
const CARD_TOOLS_SECTION = `## 5b. 卡片展示工具（必须按工具 schema 调用）

- 查到数据后，禁止在正文里写 Markdown 表格；结果一律调用下面的卡片工具展示。
- 工具结果带有 \`presentationAck.clientPresented=true\`，表示用户的设备上已经显示了这张卡片。此时正文只解读数据（结论、原因、建议），不要复述卡片里的表格或列表。
- SQL 查询结果不是卡片参数：不要把查询返回的行原样塞进 \`value\`、\`series\` 或 \`items\`，先取出要展示的字段，再按工具的字段填写。

| 场景 | 工具 |
| --- | --- |
| 展示 \`runCheckedSqlQuery\` 的查询结果 | \`presentList\`（只有一行时，服务端会按行数自动改用 \`presentMetrics\`，无需自行判断） |
| 少量关键指标，或两期、两方的对比 | \`presentMetrics\` |
| 多条记录、排行、预警清单、单据摘要 | \`presentList\` |
| 趋势图、构成图 | \`presentChart\` |
| 经营洞察与建议 | \`presentInsight\` |

### presentMetrics
- 必填 \`title\`，并在以下两种写法中至少选一种：
  - 关键指标：\`metrics[{label,value}]\`
  - 对比：\`baselineLabel\`、\`currentLabel\`、\`compareMetrics[{label,baseline,current}]\`
- \`value\`、\`baseline\`、\`current\` 只能是文本或数字，不能是对象或数组。

### presentList
- 必填 \`title\` 和 \`variant\`（\`rows\`、\`ranked\` 或 \`document\`）。
- \`rows\`（表格）：必填 \`columns[{key,label}]\` 和 \`rows[]\`；每行以列的 \`key\` 为字段名。
- \`ranked\`（排行、预警）：必填 \`items[{id,title,metric?,severity?}]\`。
- \`document\`（单据摘要）：必填 \`billNo\`；可选 \`billDate\`、\`partnerName\`、\`amount\`、\`details\`。

### presentChart
- 必填 \`title\`、\`kind\`（\`line\` 趋势、\`bar\` 对比、\`pie\` 构成）和 \`series[{label,value}]\`；\`value\` 只能是数字。

### presentInsight
- 必填 \`title\` 和 \`summary\`；可选 \`recommendations\`（建议）、\`caveats\`（注意事项）、\`evidenceArtifactIds\`（所依据的卡片 id）。`
