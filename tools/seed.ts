import { seed } from '../apps/server/src/seeds/seed'
import { readSettings } from '../apps/server/src/settings'
import { reportFailure, StartFailure } from '../apps/server/src/startFailure'

try {
  const isAnew = process.argv[2] === 'anew'
  console.log(await seed({ ...readSettings(process.env), isAnew }))
  const { CORVANE_DATA } = process.env
  const place = CORVANE_DATA ? `CORVANE_DATA=${CORVANE_DATA} ` : ''
  console.log(`To open it, run: ${place}npm start`)
} catch (error) {
  reportFailure(error)
  if (error instanceof StartFailure && error.reason === 'folder_in_use') {
    console.error('Stop it first; it can start again once the demo shop is there.')
  }
}
