/*
 * Provides the two ways of reading a slip, by the server and on the device, behind one signature,
 * so that the recovery in recognition.ts can try one after the other. Both turn their expected
 * failures into an OcrRecognitionError, whose recoverable flag decides whether the device is asked
 * after the server.
 */
import { parseOcrTableResponse } from '@corvane/shared/recognition'
import { ENDPOINTS } from '@corvane/shared/records'
import { prepareLocalImageForOcr } from '../../media/compression'
import { photoTools } from '../../media/photoTools'
import { canRecognizeText, recognizeSlip } from '../../platform/textReader'
import { type ApiClientError, isApiClientError } from '../../services/network/apiError'
import { apiClient, requestJson } from '../../services/network/restClient'
import { type OcrEngine, OcrRecognitionError, type RecognizeTable } from './recognition'

/** Longer than the server takes for the largest slip. */
const PATIENCE_MS = 40_000

const recognizeInCloud: RecognizeTable = async (photo) => {
  // A photo that can't be prepared is not recoverable, so the device isn't tried with it.
  const image = await prepareLocalImageForOcr(photo, photoTools).catch(() => {
    throw new OcrRecognitionError('照片无法读取，请重新拍摄', 'UNKNOWN', false)
  })
  // The parsing stands inside the try as well: an answer that makes no table throws something
  // other than an API error, and so becomes a recoverable PARSE_FAILURE.
  try {
    const url = ENDPOINTS.ocr.recognize
    const request = { url, method: 'POST', body: { image }, timeoutMs: PATIENCE_MS } as const
    return parseOcrTableResponse(await requestJson(apiClient, request))
  } catch (error) {
    throw isApiClientError(error)
      ? wordRefusal(error)
      : new OcrRecognitionError('识别结果无法读取，请重试', 'PARSE_FAILURE', true)
  }
}

const recognizeOnDevice: RecognizeTable = async (photo) => {
  // Deliberately a plain Error: the recovery then throws the server's refusal instead, and this
  // text doesn't reach the user.
  if (!canRecognizeText) throw new Error('This device reads no text by itself')
  const table = await recognizeSlip(photo)
  if (table) return table
  throw new OcrRecognitionError('未识别到表格，请拍清整张单据', 'PARSE_FAILURE', false)
}

export const ocrEngines: Readonly<Record<OcrEngine, RecognizeTable>> = {
  cloud: recognizeInCloud,
  device: recognizeOnDevice,
}

function wordRefusal({ status, message }: ApiClientError): OcrRecognitionError {
  // Without a status there was no answer from the server, so the message is worded here instead of
  // being taken from the error.
  if (status === undefined) {
    return new OcrRecognitionError('网络异常，单据没有识别，请联网后重试', 'NETWORK_FAILURE', true)
  }
  if (status === 422) return new OcrRecognitionError(message, 'PARSE_FAILURE', true)
  // With 503, 413 or 429 the device may still read the photo. With 401 the server's message goes
  // to the user and the device isn't asked.
  const isRecoverable = status >= 500 || status === 413 || status === 429
  return new OcrRecognitionError(message, 'UNKNOWN', isRecoverable)
}
