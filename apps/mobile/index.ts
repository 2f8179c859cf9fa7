import 'expo'
import { setGenerator } from '@nozbe/watermelondb/utils/common/randomId'
import { App } from './src/app/App'
import { registerRoot } from './src/app/registerRoot'
import { randomId } from './src/platform/randomId'

// Records are made on several devices at once and meet on the server.
setGenerator(randomId)
registerRoot('Corvane', App)
