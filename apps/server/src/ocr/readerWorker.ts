/** Reads slips in a thread of its own: a page takes seconds, and other requests go on. */

import { readFile } from 'node:fs/promises'
import { parentPort } from 'node:worker_threads'
import { openReaderModels, type Picture, readSlip } from '@corvane/shared/slip-reader'
import { env, InferenceSession, Tensor } from 'onnxruntime-web'
import { READER_FILES } from './readerFiles'

env.wasm.numThreads = 1
const models = openReaderModels(
  {
    open: (model) => InferenceSession.create(model),
    toTensor: (values, shape) => new Tensor('float32', values, shape),
  },
  {
    finder: await readFile(READER_FILES['finder.onnx']),
    lines: await readFile(READER_FILES['lines.onnx']),
    letters: await readFile(READER_FILES['letters.txt'], 'utf8'),
  },
)

parentPort?.on('message', async (picture: Picture) => {
  parentPort?.postMessage(await readSlip(picture, await models, () => performance.now()))
})
