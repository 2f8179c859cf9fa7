// The thread of a sandbox. Plain JavaScript: Node starts it without the loader for TypeScript.
import { parentPort } from 'node:worker_threads'
import { PGlite } from '@electric-sql/pglite'

/** More than a card can show, or a model should read. */
const MOST_ROWS = 200
const LONGEST_CELL = 500

const starting = PGlite.create()

/** Messages wait for each other: a statement must find the tables that were sent before it. */
let turn = Promise.resolve()
parentPort.on('message', (message) => {
  turn = turn.then(() => answer(message)).then((reply) => parentPort.postMessage(reply))
})

async function answer({ name, definition, rows, statement }) {
  const database = await starting
  if (name) {
    await database.exec(`create table ${name} (${definition})`)
    await database.query(
      `insert into ${name} select * from json_populate_recordset(null::${name}, $1)`,
      [rows],
    )
  }
  if (!statement) return {}
  try {
    // Only a question can stand in brackets: no COPY, no DO, no second statement.
    const question = `select * from (${statement.replace(/[;\s]+$/, '')}\n) as answer limit ${MOST_ROWS}`
    const { rows: found } = await database.transaction(async (transaction) => {
      await transaction.exec('set transaction read only')
      return transaction.query(question, [])
    })
    return { rows: found.map(toPlainRow) }
  } catch (error) {
    return { fault: String(error.message).slice(0, LONGEST_CELL) }
  }
}

function toPlainRow(row) {
  return Object.fromEntries(Object.entries(row).map(([column, value]) => [column, toCell(value)]))
}

function toCell(value) {
  if (value === null || value === undefined) return null
  if (typeof value === 'number' && Number.isFinite(value)) return value
  if (value instanceof Date) return value.toISOString()
  return (typeof value === 'object' ? JSON.stringify(value) : String(value)).slice(0, LONGEST_CELL)
}
