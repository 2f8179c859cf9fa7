import 'expo'
// Its runtime has to stand before anything is drawn.
import 'react-native-reanimated'
import { setIdGenerator } from '@corvane/shared/catalog'
import { setGenerator } from '@nozbe/watermelondb/utils/common/randomId'
import { z } from 'zod'
import { App } from './src/app/App'
import { registerRoot } from './src/app/registerRoot'
import { createLogger } from './src/log/logger'
import { randomId } from './src/platform/randomId'
import { watchUncaughtFailures } from './src/platform/uncaughtFailures'

// The run log is all that a shop can show when something went wrong.
watchUncaughtFailures({
  onError: (error) => createLogger('GlobalError').error('Nobody has caught this', error),
  onRejection: (reason) => createLogger('UnhandledPromise').error('Nobody has caught this', reason),
})

// Records are made on several devices at once and meet on the server.
setGenerator(randomId)
setIdGenerator(randomId)
// What a check has against an entry is read by the user.
z.config(z.locales.zhCN())
registerRoot('Corvane', App)
