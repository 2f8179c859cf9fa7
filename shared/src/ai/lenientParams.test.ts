/*
 * Exercises the two stages that the parameters of a tool call go through: the lenient validator,
 * which decides whether the call gets in, and the normaliser, which repairs the values and lists
 * errors and notes. Most cases share one schema. The normaliser's tests pin its messages and what
 * is left of the parameters, the validator's look at whether a value passes. The stages depend on
 * each other: a slip that the normaliser repairs has to pass the validator first.
 */
import { describe, expect, it } from 'vitest'
import {
  arrayParam,
  booleanParam,
  buildLenientObjectValidator,
  buildLenientValidator,
  dateParam,
  deriveHandoffFieldsFromSchema,
  jsonStringParam,
  numberParam,
  objectParam,
  stringParam,
} from './lenientParams'
import { normalizeAiParamsBySchema } from './paramNormaliser'

/**
 * `code` is required and `quantity` is not, which the list test needs to tell a missing field from
 * a wrong one.
 */
const line = objectParam({ code: stringParam({ required: true }), quantity: numberParam() })
/**
 * Has a parameter of each kind and requires none, so a case can supply a single one without errors
 * about the others.
 */
const schema = {
  quantity: numberParam({ description: '数量' }),
  method: stringParam({ allowedValues: ['cash', 'wechat'] }),
  urgent: booleanParam(),
  day: dateParam(),
  filter: jsonStringParam(),
  lines: arrayParam(line),
  strictLine: objectParam({}, { allowStringified: false }),
}
const read = (params: Record<string, unknown>) => normalizeAiParamsBySchema(schema, 'Sales', params)

describe('parameters that a model filled in', () => {
  it.each([
    [{ quantity: ' 3 ' }, { quantity: 3 }, 'Coerced "quantity" from string to number'],
    [{ urgent: 'false' }, { urgent: false }, 'Coerced "urgent" from string to boolean'],
    [
      { day: new Date('2024-05-01T00:00:00Z') },
      { day: '2024-05-01T00:00:00.000Z' },
      'Coerced "day" from Date to ISO string',
    ],
    [
      { lines: '[{"code":"K305"}]' },
      { lines: [{ code: 'K305' }] },
      'Parsed JSON string for "lines"',
    ],
  ])('repairs a slip of form and says so: %j', (params, normalizedParams, note) => {
    // toEqual on the whole result also proves that a repair adds one note and no error.
    expect(read(params)).toEqual({
      valid: true,
      errors: [],
      normalizedParams,
      coercionsApplied: [note],
    })
  })

  // `constructor` is a name that plain objects inherit: a careless lookup would find a function
  // where nothing is declared. 'card' and '{' stay in the result although they are errors, since
  // they are texts as their kinds expect.
  it.each([
    [{ quantity: '3件' }, {}, 'Invalid param "quantity" for screen "Sales": expected number'],
    [{ quantity: Number.NaN }, {}, 'Invalid param "quantity" for screen "Sales": expected number'],
    [{ day: new Date('') }, {}, 'Invalid param "day" for screen "Sales": expected date'],
    [{ strictLine: '{}' }, {}, 'Invalid param "strictLine" for screen "Sales": expected object'],
    [{ constructor: 1 }, {}, 'Unexpected param "constructor" for screen "Sales"'],
    [
      { method: 'card' },
      { method: 'card' },
      'Invalid param "method" for screen "Sales": expected one of cash, wechat',
    ],
    [
      { filter: '{' },
      { filter: '{' },
      'Invalid param "filter" for screen "Sales": expected valid JSON string',
    ],
  ])('reports what it cannot repair: %j', (params, normalizedParams, error) => {
    expect(read(params)).toMatchObject({ valid: false, errors: [error], normalizedParams })
  })

  it('names the faulty line of a list and keeps the others in their places', () => {
    const { errors, normalizedParams } = read({
      lines: [{ code: 'K305', colour: '红' }, 7, { code: null, quantity: [] }],
    })
    expect(errors).toEqual([
      'Unexpected param "lines[0].colour" for screen "Sales"',
      'Invalid param "lines[1]" for screen "Sales": expected object',
      'Missing required param "lines[2].code" for screen "Sales"',
      'Invalid param "lines[2].quantity" for screen "Sales": expected number',
    ])
    // Index 1 holds null for the unreadable 7, so the third line stays at index 2.
    expect(normalizedParams).toEqual({ lines: [{ code: 'K305' }, null, {}] })
  })

  it('misses a required parameter once, whether it is null or was never given', () => {
    const required = { a: stringParam({ required: true }), b: stringParam({ required: true }) }
    // `b` comes first because supplied names are read before the absent ones are looked for.
    expect(normalizeAiParamsBySchema(required, 'Sales', { b: null }).errors).toEqual([
      'Missing required param "b" for screen "Sales"',
      'Missing required param "a" for screen "Sales"',
    ])
  })
})

describe('the check of the tool call', () => {
  it('lets pass what can be repaired and refuses fields that nobody declared', () => {
    const validator = buildLenientObjectValidator(schema)
    // Each value has a form that differs from what the normaliser returns but that it can convert.
    const repairable = { quantity: '3', urgent: 'true', lines: '[]', day: new Date(0) }
    expect(validator.safeParse(repairable).success).toBe(true)
    expect(validator.safeParse({ lines: [{ code: 'K305', quantity: '2' }] }).success).toBe(true)
    // The same '{}' would pass if the parameter allowed JSON text.
    expect(validator.safeParse({ strictLine: '{}' }).success).toBe(false)
    expect(validator.safeParse({ method: 'card' }).success).toBe(false)
    expect(validator.safeParse({ price: 1 }).success).toBe(false)
  })

  it('tells the model what a parameter means, optional ones too', () => {
    // Read through the optional wrapper, where a description set too early would be lost.
    expect(buildLenientValidator(schema.quantity).description).toBe('数量')
    const fields = deriveHandoffFieldsFromSchema(schema)
    expect(fields.find(({ name }) => name === 'filter')?.valueType).toBe('string')
    expect(fields.find(({ name }) => name === 'method')?.allowedValues).toEqual(['cash', 'wechat'])
  })
})
