import type { OcrTableData } from '@corvane/shared/recognition'
import { ENDPOINTS } from '@corvane/shared/records'
import type {
  ModelSession,
  Picture,
  ReaderModels,
  Tensor,
  TextBlock,
} from '@corvane/shared/slip-reader'

interface Runtime {
  readonly env: { readonly wasm: { numThreads: number; wasmPaths: string } }
  readonly InferenceSession: {
    readonly create: (model: Uint8Array) => Promise<ModelSession<Tensor>>
  }
  readonly Tensor: new (type: 'float32', values: Float32Array, shape: readonly number[]) => Tensor
}

declare global {
  interface Window {
    readonly ort?: Runtime
  }
}

export const canRecognizeText = true

/** The server has them: they are too large for the application itself. */
const FILES = `${ENDPOINTS.ocr.readerFiles}/`
const LONGEST_EDGE = 2000
const LONGEST_STANDSTILL_MS = 100

let models: Promise<ReaderModels> | undefined

/** Comes with the first picture: the first screen shouldn't wait for it. */
const loadReader = () => import('@corvane/shared/slip-reader')

/** The lines of text on a picture. */
export async function recognizeText(address: string): Promise<readonly TextBlock[]> {
  const { readPage } = await loadReader()
  return (await readPage(await loadPicture(address), await getModels())).blocks
}

/** The goods on a photographed slip; undefined when there is no table on it. */
export async function recognizeSlip(address: string): Promise<OcrTableData | undefined> {
  const { readSlip } = await loadReader()
  return readSlip(await loadPicture(address), await getModels(), () => performance.now())
}

/** The first picture waits for them. */
function getModels(): Promise<ReaderModels> {
  // After a failure the next picture tries again.
  models ??= openModels().catch((error: unknown) => {
    models = undefined
    throw error
  })
  return models
}

async function openModels(): Promise<ReaderModels> {
  const [{ openReaderModels }, runtime, finder, lines, letters] = await Promise.all([
    loadReader(),
    loadRuntime(),
    load('finder.onnx'),
    load('lines.onnx'),
    load('letters.txt'),
  ])
  const opened = await openReaderModels(
    {
      open: (model) => runtime.InferenceSession.create(model),
      toTensor: (values, shape) => new runtime.Tensor('float32', values, shape),
    },
    { finder, lines, letters: new TextDecoder().decode(letters) },
  )
  return { ...opened, readLine: withPauses(opened.readLine) }
}

/** A slip takes seconds, in which the page must still be drawn. */
function withPauses(readLine: ReaderModels['readLine']): ReaderModels['readLine'] {
  let pausedAt = 0
  return async (line) => {
    if (performance.now() - pausedAt > LONGEST_STANDSTILL_MS) {
      await new Promise((resolve) => setTimeout(resolve))
      pausedAt = performance.now()
    }
    return readLine(line)
  }
}

async function load(name: string): Promise<Uint8Array> {
  const answer = await fetch(FILES + name)
  if (!answer.ok) throw new Error(`${name} can't be loaded: ${answer.status}`)
  return new Uint8Array(await answer.arrayBuffer())
}

async function loadRuntime(): Promise<Runtime> {
  if (!window.ort) {
    const script = document.createElement('script')
    script.src = `${FILES}ort.wasm.min.js`
    await new Promise((resolve, reject) => {
      script.onload = resolve
      script.onerror = reject
      document.head.append(script)
    })
  }
  const runtime = window.ort
  if (!runtime) throw new Error('The reader of text has not loaded')
  runtime.env.wasm.numThreads = 1
  runtime.env.wasm.wasmPaths = FILES
  return runtime
}

async function loadPicture(address: string): Promise<Picture> {
  const photo = await createImageBitmap(await (await fetch(address)).blob())
  const scale = Math.min(1, LONGEST_EDGE / Math.max(photo.width, photo.height))
  const [width, height] = [Math.round(photo.width * scale), Math.round(photo.height * scale)]
  const context = new OffscreenCanvas(width, height).getContext('2d')
  if (!context) throw new Error('This browser draws no pictures')
  context.drawImage(photo, 0, 0, width, height)
  return { width, height, data: context.getImageData(0, 0, width, height).data }
}
