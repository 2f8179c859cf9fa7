/** The two models, whoever runs them. */

import type { ModelInput } from './picture'
import type { ReaderModels } from './readText'

/**
 * Left unknown because a runtime may give other kinds of numbers; the type is checked once an
 * answer is there.
 */
export interface Tensor {
  readonly data: unknown
}

/** What is used of the runtime: on the server it is a package, in the browser a file that is loaded. */
export interface ModelRuntime<Input extends Tensor> {
  readonly open: (model: Uint8Array) => Promise<ModelSession<Input>>
  readonly toTensor: (values: Float32Array, shape: readonly number[]) => Input
}

export interface ModelSession<Input> {
  readonly inputNames: readonly string[]
  readonly outputNames: readonly string[]
  readonly run: (
    inputs: Readonly<Record<string, Input>>,
  ) => Promise<Readonly<Record<string, Tensor>>>
}

export interface ReaderFiles {
  readonly finder: Uint8Array
  readonly lines: Uint8Array
  /** One a line. */
  readonly letters: string
}

/**
 * Opens the finder first, then the line model, and resolves when both are ready; a failure of
 * either rejects the whole call.
 */
export async function openReaderModels<Input extends Tensor>(
  { open, toTensor }: ModelRuntime<Input>,
  { finder, lines, letters }: ReaderFiles,
): Promise<ReaderModels> {
  const ask = async (model: Uint8Array) => {
    const session = await open(model)
    // Just the first input and the first output of a model are used.
    const [input = '', output = ''] = [session.inputNames[0], session.outputNames[0]]
    return async ({ width, height, values }: ModelInput) => {
      // One picture of three colour planes, row by row, which is the order in which `ModelInput`
      // holds its values.
      const answer = await session.run({ [input]: toTensor(values, [1, 3, height, width]) })
      const data = answer[output]?.data
      if (data instanceof Float32Array) return data
      throw new Error('The model gave no numbers')
    }
  }
  // Line breaks at the end are cut so that they add no empty letter; the space comes last, as
  // positions in this list matter.
  return {
    findText: await ask(finder),
    readLine: await ask(lines),
    letters: [...letters.trimEnd().split(/\r?\n/), ' '],
  }
}
