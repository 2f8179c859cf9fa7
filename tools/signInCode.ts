/** `npm run sign-in-code PHONE`: for whoever sits at the server's machine, where no SMS can be sent. */

import { signCodeRequest } from '../apps/server/src/accounts/codeByHand'
import { readSettings } from '../apps/server/src/settings'
import { reportFailure, StartFailure } from '../apps/server/src/startFailure'

const [phone = ''] = process.argv.slice(2)
try {
  const { success, message, data } = await askForCode(phone)
  console.log(success ? `${phone} 的验证码是 ${data.code}，5 分钟内有效。` : message)
  if (!success) process.exitCode = 1
} catch (error) {
  reportFailure(error)
}

async function askForCode(phone: string) {
  const { port, dataFolder } = readSettings(process.env)
  const url = `http://127.0.0.1:${port}${await signCodeRequest(dataFolder)}`
  const headers = { 'content-type': 'application/json' }
  try {
    const answer = await fetch(url, { method: 'POST', headers, body: JSON.stringify({ phone }) })
    return await answer.json()
  } catch (error) {
    const message = `No server answers at port ${port}; CORVANE_PORT names another.`
    throw new StartFailure('address_unusable', message, error)
  }
}
