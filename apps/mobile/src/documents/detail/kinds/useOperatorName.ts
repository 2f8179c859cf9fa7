/*
 * Finds the display name of the person behind a document, from the session for the signed-in user
 * and otherwise from the local `users` table.
 */
import { Q } from '@nozbe/watermelondb'
import { useDatabase } from '../../../database/DatabaseProvider'
import { recordsOf } from '../../../database/models'
import { useReactiveQuery } from '../../../screenData/useReactiveQuery'
import { useAppSession } from '../../../services/session/useAppSession'

interface Recorded {
  readonly createdBy: string | null
  readonly operatedBy?: string | null
}

/** Who recorded a document, whoever took a payment for it since. The signed-in user is known without a record. */
export function useOperatorName(document: Recorded | undefined): string | undefined {
  // `||` rather than `??`, so an empty `createdBy` also gives way to `operatedBy`.
  const operatorId = document?.createdBy || document?.operatedBy
  const database = useDatabase()
  const { user } = useAppSession()
  const isSelf = operatorId === user?.id
  // No query is made for the user's own documents or without an id. An empty name counts as
  // unknown.
  const name = useReactiveQuery(
    () =>
      operatorId && !isSelf
        ? recordsOf(database, 'users').query(Q.where('id', operatorId))
        : undefined,
    ([operator]) => operator?.name || undefined,
    undefined,
    [database, operatorId, isSelf],
  )
  return isSelf ? user?.name || user?.username : name
}
