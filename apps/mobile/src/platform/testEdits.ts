/** For tests that do anything in any order: what somebody may do, told in words where it goes wrong. */

import fc from 'fast-check'

export interface Edit<Target extends readonly unknown[]> {
  readonly told: string
  readonly run: (...target: Target) => void
}

/** `editOf<[Form]>()('price', (form, price) => …, prices)` */
export const editOf =
  <Target extends readonly unknown[]>() =>
  <Values extends unknown[]>(
    told: string,
    run: (...given: [...Target, ...Values]) => void,
    ...values: { [Index in keyof Values]: fc.Arbitrary<Values[Index]> }
  ): fc.Arbitrary<Edit<Target>> =>
    fc.tuple<Values>(...values).map((given) => ({
      told: `${told} ${given.join(' ')}`,
      run: (...target) => run(...target, ...given),
    }))
