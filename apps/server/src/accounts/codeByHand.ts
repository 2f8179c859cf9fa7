/** Where no SMS can be sent, whoever may read the server's data folder gets the code for a phone, and hands it on. */

import { canonicalPhoneNumber, validateChinesePhone } from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { z } from 'zod'
import type { Database } from '../database/database'
import { findAddressSigner, openAddressSigner } from '../http/signedAddresses'
import { StartFailure } from '../startFailure'
import { answer, Refusal, readInput } from './refusal'
import { createSmsCode, forgetGuesses } from './smsCodes'

const PATH = '/sign-in-code'

const UNPROVEN = '服务器的数据在另一个文件夹，请用 CORVANE_DATA 指明'

const phoneSchema = z.object({
  phone: z.string().transform(canonicalPhoneNumber).refine(validateChinesePhone, '请输入手机号'),
})

export function addCodeByHandRoute(
  http: FastifyInstance,
  database: Database,
  dataFolder: string,
): void {
  http.register(async (routes) => {
    const signer = await openAddressSigner(dataFolder)
    routes.post(PATH, async (request, reply) => {
      if (!signer.isSigned('POST', request.url)) {
        return answer(reply, new Refusal(404, 'NOT_FOUND', { message: UNPROVEN }))
      }
      const input = readInput(phoneSchema, request.body)
      if (input instanceof Refusal) return answer(reply, input)
      // Strangers may have used them up for today. Their own networks get no more.
      await forgetGuesses(database, input.phone)
      return answer(reply, { code: await createSmsCode(database, input.phone) })
    })
  })
}

/** The path that a server with this data folder takes for a while. */
export async function signCodeRequest(dataFolder: string): Promise<string> {
  const signer = await findAddressSigner(dataFolder)
  if (signer) return signer.sign('POST', PATH)
  const message = `No server keeps its data in ${dataFolder}; CORVANE_DATA names another folder.`
  throw new StartFailure('folder_unusable', message)
}
