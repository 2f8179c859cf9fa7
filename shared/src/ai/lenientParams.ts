/** Declares the parameters that a language model fills in, and how a tool call checks them. */

import { z } from 'zod'

interface ParamOptions {
  /** Shown to the model. */
  readonly description?: string | undefined
  readonly required?: boolean | undefined
}

interface StructuredParamOptions extends ParamOptions {
  /** Whether a JSON text of the value will do; it does unless declared otherwise. */
  readonly allowStringified?: boolean | undefined
}

interface TextParamOptions extends ParamOptions {
  readonly allowedValues?: readonly string[] | undefined
}

/**
 * Unlike in the options, `required` is settled here, so readers of a spec need no default.
 */
interface ParamBase {
  readonly description?: string | undefined
  readonly required: boolean
}

export interface TextParamSpec extends ParamBase {
  readonly kind: 'string'
  readonly allowedValues?: readonly string[] | undefined
}

/**
 * 'json-string' stays a text to the end and is not unpacked as an object or a list may be.
 */
export interface PlainParamSpec extends ParamBase {
  readonly kind: 'number' | 'boolean' | 'date' | 'json-string'
}

export interface ObjectParamSpec extends ParamBase {
  readonly kind: 'object'
  readonly allowStringified: boolean
  readonly properties: AiParamSchema
}

export interface ArrayParamSpec extends ParamBase {
  readonly kind: 'array'
  readonly allowStringified: boolean
  readonly items: AiParamSpec
}

/**
 * `kind` tells the members apart. The switches over it, here and in the normaliser, have no
 * default: a new kind needs a case in both.
 */
export type AiParamSpec = TextParamSpec | PlainParamSpec | ObjectParamSpec | ArrayParamSpec

export interface AiParamSchema {
  readonly [name: string]: AiParamSpec
}

export type HandoffValueType = 'string' | 'number' | 'boolean' | 'date' | 'object' | 'array'

export interface HandoffField {
  readonly name: string
  readonly valueType: HandoffValueType
  readonly required: boolean
  readonly description?: string | undefined
  readonly allowedValues?: readonly string[] | undefined
}

/**
 * `kind` and `required` come after the spread so that the settled values win over what the options
 * hold.
 */
export function stringParam(options: TextParamOptions = {}): TextParamSpec {
  return { ...options, kind: 'string', required: options.required ?? false }
}

/**
 * Calls a function declared further down, which works because function declarations are hoisted.
 */
export const numberParam = plainParam('number')
export const booleanParam = plainParam('boolean')
export const dateParam = plainParam('date')
export const jsonStringParam = plainParam('json-string')

export function objectParam(
  properties: AiParamSchema,
  options: StructuredParamOptions = {},
): ObjectParamSpec {
  return { kind: 'object', properties, ...structuredFields(options) }
}

export function arrayParam(
  items: AiParamSpec,
  options: StructuredParamOptions = {},
): ArrayParamSpec {
  return { kind: 'array', items, ...structuredFields(options) }
}

/** Accepts what the normaliser can work on, so that a repairable slip never fails the tool call. */
export function buildLenientValidator(spec: AiParamSpec): z.ZodType {
  const accepted = acceptedValue(spec)
  const validator = spec.required ? accepted : accepted.optional()
  // Last, or making it optional would lose it.
  return spec.description ? validator.describe(spec.description) : validator
}

/**
 * Strict, so a name that nobody declared fails the call: { price: 1 } is refused, where a plain
 * object schema would drop the field silently.
 */
export function buildLenientObjectValidator(schema: AiParamSchema) {
  return z.strictObject(
    Object.fromEntries(
      Object.entries(schema).map(([name, spec]) => [name, buildLenientValidator(spec)]),
    ),
  )
}

/**
 * Describes the top level alone: a list of lines appears as one field of type 'array', without the
 * fields of a line. The key `allowedValues` is present just for the kind 'string'.
 */
export function deriveHandoffFieldsFromSchema(schema: AiParamSchema): HandoffField[] {
  return Object.entries(schema).map(([name, spec]) => ({
    name,
    valueType: schemaValueType(spec),
    required: spec.required,
    description: spec.description,
    ...(spec.kind === 'string' && { allowedValues: spec.allowedValues }),
  }))
}

export function schemaValueType({ kind }: AiParamSpec): HandoffValueType {
  return kind === 'json-string' ? 'string' : kind
}

function plainParam(kind: PlainParamSpec['kind']) {
  return (options: ParamOptions = {}): PlainParamSpec => ({
    ...options,
    kind,
    required: options.required ?? false,
  })
}

function structuredFields(options: StructuredParamOptions) {
  return {
    description: options.description,
    required: options.required ?? false,
    allowStringified: options.allowStringified ?? true,
  }
}

function acceptedValue(spec: AiParamSpec): z.ZodType {
  switch (spec.kind) {
    case 'string':
      // A word outside the list can't be repaired, so it is refused already here: 'card' fails
      // against cash and wechat.
      return spec.allowedValues?.length ? z.enum(spec.allowedValues) : z.string()
    case 'number':
      // Any text passes, even '3件'; whether it holds a number is for the normaliser to find out,
      // which then names the parameter in its error.
      return z.union([z.number(), z.string()])
    case 'boolean':
      return z.union([z.boolean(), z.string()])
    case 'date':
      return z.union([z.string(), z.date()])
    case 'json-string':
      return z.string()
    case 'object':
      // Nested fields are held to the same rules: { code: 'K305', quantity: '2' } passes although
      // `quantity` is a number, and an undeclared field fails.
      return orJsonText(spec, buildLenientObjectValidator(spec.properties))
    case 'array':
      return orJsonText(spec, z.array(buildLenientValidator(spec.items)))
  }
}

/**
 * The text is not parsed here: broken JSON passes as a string and is refused by the normaliser,
 * which finds neither a record nor a list in it.
 */
function orJsonText(spec: ObjectParamSpec | ArrayParamSpec, structured: z.ZodType): z.ZodType {
  return spec.allowStringified ? z.union([structured, z.string()]) : structured
}
