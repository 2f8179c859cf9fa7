import { moveToPostgres } from '../apps/server/src/database/moveToPostgres'
import { readSettings } from '../apps/server/src/settings'
import { reportFailure } from '../apps/server/src/startFailure'

try {
  console.log(await moveToPostgres(readSettings(process.env)))
} catch (error) {
  reportFailure(error)
}
