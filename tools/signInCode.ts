/** `npm run sign-in-code PHONE`: for whoever sits at the server's machine, where no SMS can be sent. */

import { signCodeRequest } from '../apps/server/src/accounts/codeByHand'
import { askServer } from './serverCommand'

await askServer({
  path: ({ dataFolder }) => signCodeRequest(dataFolder),
  describe: (phone, { code }) => `${phone} 的验证码是 ${code}，5 分钟内有效。`,
})
