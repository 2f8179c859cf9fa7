import 'expo'
// Its runtime has to stand before anything is drawn.
import 'react-native-reanimated'
import { setIdGenerator } from '@corvane/shared/catalog'
import { setGenerator } from '@nozbe/watermelondb/utils/common/randomId'
import { z } from 'zod'
import { App } from './src/app/App'
import { registerRoot } from './src/app/registerRoot'
import { randomId } from './src/platform/randomId'

// Records are made on several devices at once and meet on the server.
setGenerator(randomId)
setIdGenerator(randomId)
// What a check has against an entry is read by the user.
z.config(z.locales.zhCN())
registerRoot('Corvane', App)
