/** The part of the prompt that tells the language model its tools, written from the schemas that check it. */

import { z } from 'zod'
import { ownValue } from '../../sync/rows/ownValue'
import { SCREEN_AGENT_TOOL_PARAM_SCHEMAS } from './invokeParams'
import { type ScreenAgentScreenId, unregisteredScreenError } from './protocol'
import { isScreenAgentScreenId, screenAgentCollections, screenAllowsTool } from './screens'
import { SCREEN_AGENT_TOOL_NAMES, type ScreenAgentToolName } from './toolNames'
import { SCREEN_AGENT_TOOLS, type ScreenAgentTool } from './tools'

export interface ScreenAgentToolCatalogEntry
  extends Pick<ScreenAgentTool, 'label' | 'aliases' | 'behavior'> {
  readonly name: ScreenAgentToolName
}

/**
 * Built once when the module loads, in the order of the names. The aliases key is absent, not
 * undefined, for a tool without aliases.
 */
export const SCREEN_AGENT_TOOL_CATALOG: readonly ScreenAgentToolCatalogEntry[] =
  SCREEN_AGENT_TOOL_NAMES.map((name) => {
    const { label, aliases, behavior } = SCREEN_AGENT_TOOLS[name]
    return { name, label, ...(aliases && { aliases: [...aliases] }), behavior }
  })

/** The tools of one screen, or all of them. */
export function formatScreenAgentToolCatalogForPrompt(screenId?: ScreenAgentScreenId | ''): string {
  // Without a screen, collectionRef stays in the arguments, as the reader may be on a screen with
  // several lists.
  if (!screenId) return formatEntries(SCREEN_AGENT_TOOL_CATALOG, false)
  if (!isScreenAgentScreenId(screenId)) throw unregisteredScreenError(screenId)
  const entries = SCREEN_AGENT_TOOL_CATALOG.filter(({ name }) => screenAllowsTool(screenId, name))
  // On a screen without lists there is nothing for collectionRef to name, so it is dropped from
  // the arguments of each tool.
  return formatEntries(entries, screenAgentCollections(screenId) === undefined)
}

export function getScreenAgentToolCatalogEntry(
  toolName: string,
): ScreenAgentToolCatalogEntry | undefined {
  return SCREEN_AGENT_TOOL_CATALOG.find(({ name }) => name === toolName)
}

export function formatScreenAgentToolParamsForPrompt(
  toolName: string,
  omitsCollectionRef = false,
): string {
  // Looks at own keys only, so a name such as "constructor" gives "unknown" and not something
  // inherited from Object.prototype.
  const schema = ownValue(SCREEN_AGENT_TOOL_PARAM_SCHEMAS, toolName)
  if (!schema) return 'unknown'
  const fields = Object.entries(schema.shape)
  return renderFields(
    omitsCollectionRef ? fields.filter(([name]) => name !== 'collectionRef') : fields,
  )
}

function formatEntries(
  entries: readonly ScreenAgentToolCatalogEntry[],
  omitsCollectionRef: boolean,
): string {
  if (entries.length === 0) return '本页没有 invoke 工具。'
  return entries
    .map(({ name, label, behavior, aliases = [] }) => {
      const params = formatScreenAgentToolParamsForPrompt(name, omitsCollectionRef)
      const otherNames = aliases.length > 0 ? `；别名：${aliases.join('、')}` : ''
      return `- ${name}（${label}）：${behavior} params: ${params}${otherNames}`
    })
    .join('\n')
}

function renderFields(fields: readonly (readonly [string, z.core.$ZodType])[]): string {
  return `{ ${fields.map(([name, schema]) => renderField(name, schema)).join('; ')} }`
}

function renderField(name: string, schema: z.core.$ZodType): string {
  // Only the outermost schema decides on the question mark: a field with a default as its outer
  // wrapper gets none.
  const mark = schema instanceof z.ZodOptional ? '?' : ''
  // The description is looked up on the field's schema before any unwrapping, and only fields are
  // asked for one. A description on an array's element or on a union's option is not printed.
  const description = z.globalRegistry.get(schema)?.description
  return `${name}${mark}:${renderSchema(schema)}${description ? ` — ${description}` : ''}`
}

function renderSchema(schema: z.core.$ZodType): string {
  // Wrappers may be nested, so this recurses until none is left. That null is allowed is not shown
  // to the model.
  if (isWrapper(schema)) return renderSchema(schema.unwrap())
  // A transform comes first in a preprocessed schema, and last in a transformed one.
  if (schema instanceof z.ZodPipe) {
    return renderSchema(schema.in instanceof z.ZodTransform ? schema.out : schema.in)
  }
  // Every lazy schema is printed as this one fixed text without being opened, so z.lazy in tool
  // parameters must stand for the pricing plan only.
  if (schema instanceof z.ZodLazy) {
    return 'ProductLinePricingPlan<set|delta|percent|markup>（同 configureProductLine.pricingPlan）'
  }
  // Limits such as a minimum length are not printed; the model learns of them only if a
  // description or the tool's behavior text says so.
  if (schema instanceof z.ZodString) return 'string'
  if (schema instanceof z.ZodNumber) return 'number'
  if (schema instanceof z.ZodBoolean) return 'boolean'
  if (schema instanceof z.ZodLiteral) return renderChoices([...schema.values])
  if (schema instanceof z.ZodEnum) return renderChoices(schema.options)
  if (schema instanceof z.ZodArray) return `Array<${renderSchema(schema.element)}>`
  // Covers discriminated unions too, which Zod also counts as ZodUnion.
  if (schema instanceof z.ZodUnion) return `oneOf(${schema.options.map(renderSchema).join(' | ')})`
  if (schema instanceof z.ZodObject) return renderFields(Object.entries(schema.shape))
  return 'unknown'
}

/**
 * TypeScript infers a type guard from this single return, which is what lets renderSchema call
 * unwrap(). Declaring the result as boolean would break that call.
 */
function isWrapper(schema: z.core.$ZodType) {
  return (
    schema instanceof z.ZodOptional ||
    schema instanceof z.ZodNullable ||
    schema instanceof z.ZodDefault
  )
}

/**
 * JSON quoting keeps strings apart from numbers: the values source and target become
 * "source"|"target", while 1 stays bare.
 */
function renderChoices(choices: readonly unknown[]): string {
  return choices.map((choice) => JSON.stringify(choice)).join('|')
}
