/*
 * Pins the wording in which the language model reads about its tools: the arguments of single
 * tools, the lines of one screen, and the whole list. Expected texts are literal and come from the
 * real schemas, so renaming a field, reordering fields or changing a separator fails here.
 */
import { describe, expect, it } from 'vitest'
import {
  formatScreenAgentToolCatalogForPrompt,
  formatScreenAgentToolParamsForPrompt,
} from './toolCatalog'
import { SCREEN_AGENT_TOOL_NAMES } from './toolNames'

describe('what the model reads about its tools', () => {
  it.each([
    ['resolveTransferShop', '{ role:"source"|"target"; identity:string }'],
    ['resolveSalesCustomer', '{ name?:string; phone?:string }'],
    [
      'fillTransferQuantitiesFromStock',
      '{ collectionRef:"inventoryTransfer"; target:oneOf({ scope:"all" } | { scope:"lines"; lineRefs:Array<string> }) }',
    ],
    ['constructor', 'unknown'],
  ])('%s takes %s', (toolName, params) => {
    expect(formatScreenAgentToolParamsForPrompt(toolName)).toBe(params)
  })

  // The renderer writes "unknown" for a schema kind it has no case for, so a tool that starts
  // using a new kind fails here until the renderer learns it.
  it('every argument of every tool has a type that the model can follow', () => {
    for (const toolName of SCREEN_AGENT_TOOL_NAMES) {
      const params = formatScreenAgentToolParamsForPrompt(toolName)
      expect(params).not.toContain('unknown')
      expect(params).not.toContain('undefined')
    }
    expect(formatScreenAgentToolParamsForPrompt('configureProductLine')).toContain(
      '{ op:"remove"; axis:"axis1"|"axis2"; valueName:string — ',
    )
    expect(formatScreenAgentToolParamsForPrompt('addSalesProduct')).toContain(
      'pricingPlan?:ProductLinePricingPlan<set|delta|percent|markup>（同 configureProductLine.pricingPlan） — ',
    )
  })

  it('a screen lists its own tools, and names lists only where it has some', () => {
    const draft = formatScreenAgentToolCatalogForPrompt('purchaseDraft')
    // The dot matches no line break and the pattern spans the whole text, so this screen has
    // exactly one tool, and its collectionRef is left out.
    expect(draft).toMatch(
      /^- configureProductLine（原子配置商品）：.+ params: \{ lineRef\?:string — .+ \}$/,
    )
    expect(formatScreenAgentToolCatalogForPrompt('inventoryCheck').split('\n')).toHaveLength(6)
    expect(formatScreenAgentToolCatalogForPrompt('inventoryCheck')).toContain('{ collectionRef?:')
    // Both spaces remain because the empty field list is joined between the two braces.
    expect(formatScreenAgentToolParamsForPrompt('clearCollection', true)).toBe('{  }')
  })

  it('without a screen all tools are listed in their order, with their other names', () => {
    const lines = formatScreenAgentToolCatalogForPrompt().split('\n')
    expect(lines.map((line) => /^- (\w+)（/.exec(line)?.[1])).toEqual([...SCREEN_AGENT_TOOL_NAMES])
    // Index 13 is changeCostPrices, so inserting a name before it in the list moves this
    // expectation.
    expect(lines[13]).toMatch(/ \}；别名：设置进价、批量加价、批量减价、全部进价$/)
  })
})
