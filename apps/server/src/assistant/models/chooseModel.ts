import { StartFailure } from '../../startFailure'
import type { AssistantModel } from '../model'
import { createHttpModel } from './http'
import { rulesModel } from './rules'

/** Without a setting the rules answer: they need no service and no key. */
export function chooseModel(environment: NodeJS.ProcessEnv): AssistantModel {
  const {
    CORVANE_ASSISTANT_MODEL: kind = 'rules',
    CORVANE_ASSISTANT_URL: url,
    CORVANE_ASSISTANT_NAME: model,
    CORVANE_ASSISTANT_KEY: key = '',
  } = environment
  if (kind === 'rules') return rulesModel
  if (kind !== 'http') {
    throw new StartFailure(
      'setting_wrong',
      `CORVANE_ASSISTANT_MODEL is "${kind}", not rules or http.`,
    )
  }
  if (url && URL.canParse(url) && model) return createHttpModel({ url, model, key })
  throw new StartFailure(
    'setting_wrong',
    'With CORVANE_ASSISTANT_MODEL=http, CORVANE_ASSISTANT_URL and CORVANE_ASSISTANT_NAME say which model.',
  )
}
