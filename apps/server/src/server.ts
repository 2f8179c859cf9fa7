/*
 * Puts the server together: opens the database, brings it up to date, adds the routes and only
 * then listens. The order matters, because the routes share the one database and nobody may reach
 * them before it is ready. When a step after the opening fails, HTTP and the database are closed
 * before the error goes on to the caller. The same closing serves the caller later, through the
 * RunningServer. Failures to listen become a StartFailure with a code of their own, while other
 * errors pass through as they are.
 */
import { join } from 'node:path'
import type { FastifyInstance } from 'fastify'
import { addAccountRoutes } from './accounts/accountRoutes'
import { addCodeByHandRoute } from './accounts/codeByHand'
import { SMS_OUTBOX_PATH } from './accounts/smsOutbox'
import { chooseSmsProvider } from './accounts/smsProvider'
import { addAssistantRoutes } from './assistant/assistantRoutes'
import { createHttpModel } from './assistant/models/http'
import { rulesModel } from './assistant/models/rules'
import type { Database } from './database/database'
import { rememberUnusedStamps } from './database/lostStamps'
import { migrate } from './database/migrate'
import { refuseToLeaveShop } from './database/moveToPostgres'
import { openDatabase } from './database/openDatabase'
import { addHintRoutes } from './hints/hintRoutes'
import { createHints } from './hints/hints'
import { createHttp } from './http/createHttp'
import { addHealthRoute } from './http/health'
import { addRuntimeConfigRoute } from './http/runtimeConfig'
import { addWebApplication } from './http/webApplication'
import { addMediaRoutes } from './media/mediaRoutes'
import { addMiniProgramRoutes } from './miniProgram/miniProgramRoutes'
import { addTrialOrderRoute } from './miniProgram/trialRoute'
import { addNewArrivalRoutes } from './newArrivals/newArrivalRoutes'
import { addOcrRoutes } from './ocr/ocrRoutes'
import { createSlipReader, type SlipReader } from './ocr/slipReader'
import { createVisionReader } from './ocr/visionModel'
import { addPhoneRoutes } from './phones/phoneRoutes'
import type { Settings } from './settings'
import { createSpeechRecogniser } from './speech/recogniser'
import { addSpeechRelay } from './speech/relayRoute'
import { errorCode, StartFailure } from './startFailure'
import { addStatementRoutes } from './statements/statementRoutes'
import { addSyncRoutes } from './sync/syncRoutes'
import { addSystemRoutes } from './system/systemRoutes'
import { addVersionGate } from './system/versionGate'

/**
 * Without isPortFixed, since nothing here tries another port: a taken one fails with port_taken,
 * and the caller decides what follows.
 */
export interface ServerOptions extends Omit<Settings, 'isPortFixed'> {
  /** The folder of the exported web application. */
  readonly webRoot: string
}

export interface RunningServer {
  readonly url: string
  /** Without it, the server answers the application of phones and of the dev server. */
  readonly hasWebApplication: boolean
  /** Where the SMS codes can be read while developing. */
  readonly smsOutboxUrl?: string | undefined
  /** Wait for it before the process ends: until then the embedded database has its files open. */
  close(): Promise<void>
}

/** Requests that still run after this time don't keep the database from being closed. */
const CLOSING_PATIENCE = 3_000

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const { environment, assistantModel, speechModel } = options
  const database = await openDatabase(options)
  const http = createHttp(undefined, environment)
  // Kept so that a second call of close gets the promise of the first, and the database is not
  // closed twice.
  let closing: Promise<void> | undefined
  const close = () => {
    closing ??= closeAll(http, database)
    return closing
  }
  try {
    // Comes before the other steps that work on the database, so that they find its tables as this
    // code expects them. Whatever these three throw ends the start before any route is added.
    await migrate(database)
    await refuseToLeaveShop(database, options)
    await rememberUnusedStamps(database)
    addHealthRoute(http, database, options.dataFolder)
    addRuntimeConfigRoute(http, options)
    addVersionGate(http, options.versions)
    const hints = createHints(database, http.log)
    addHintRoutes(http, database, hints)
    const smsProvider = chooseSmsProvider(http, environment)
    // Depends on the same speechModel as the relay below, so that what accounts are told about
    // speech agrees with what the relay does.
    addAccountRoutes(http, database, smsProvider, { recognisesSpeech: speechModel !== undefined })
    addCodeByHandRoute(http, database, options.dataFolder)
    addSyncRoutes(http, database, hints)
    addSystemRoutes(http, database, hints)
    // One folder for pictures, new arrivals and the mini-program: the three must be given the same
    // path.
    const mediaFolder = join(options.dataFolder, 'media')
    addMediaRoutes(http, database, mediaFolder)
    addNewArrivalRoutes(http, database, mediaFolder)
    addStatementRoutes(http, database, options.publicUrl)
    addMiniProgramRoutes(http, database, { pageUrl: options.miniProgramUrl, mediaFolder })
    if (environment === 'development') addTrialOrderRoute(http, database)
    addOcrRoutes(http, database, chooseSlipReader(options))
    addAssistantRoutes(
      http,
      database,
      assistantModel ? createHttpModel(assistantModel) : rulesModel,
    )
    // Without a model this passes undefined on, and the relay then refuses at its path instead of
    // opening sockets.
    addSpeechRelay(http, database, speechModel && createSpeechRecogniser(speechModel))
    addPhoneRoutes(http, options.dataFolder)
    const hasWebApplication = addWebApplication(http, options.webRoot)
    // Whatever the routes lack would be blamed on the address.
    await http.ready()
    // With port 0 the real port is known only from here on, so the addresses handed out are built
    // from this answer and not from the options.
    const url = await listen(http, options)
    const smsOutboxUrl = environment === 'development' ? url + SMS_OUTBOX_PATH : undefined
    return { url, hasWebApplication, smsOutboxUrl, close }
  } catch (error) {
    // Awaited before the error goes on, so that whoever catches it finds the database closed and
    // can start again in the same folder.
    await close()
    throw error
  }
}

/** Undefined when the server is not to read slips at all. */
function chooseSlipReader({ slipReader }: ServerOptions): SlipReader | undefined {
  // Besides the two words, the setting can only be the address of a model, which goes to the
  // vision reader.
  if (slipReader === 'off') return undefined
  return slipReader === 'own' ? createSlipReader() : createVisionReader(slipReader)
}

/** Answers with the address for a browser on this machine. */
export async function listen(
  http: FastifyInstance,
  { host, port }: Pick<Settings, 'host' | 'port'>,
): Promise<string> {
  try {
    const url = await http.listen({ host, port })
    // Browsers keep no data for the address that stands for all.
    return url.replace('[::]', '[::1]')
  } catch (error) {
    const code = errorCode(error)
    // Told apart from the other failures because another port helps here.
    if (code === 'EADDRINUSE') {
      throw new StartFailure(
        'port_taken',
        `Port ${port} is taken by another program; CORVANE_PORT names another.`,
        error,
      )
    }
    // For instance EADDRNOTAVAIL for an address this machine doesn't have, or EACCES for a port it
    // may not use. The code is in the message, the error itself goes along as the cause.
    throw new StartFailure(
      'address_unusable',
      `The server can't listen at CORVANE_HOST ${host}, CORVANE_PORT ${port} (${code}).`,
      error,
    )
  }
}

/**
 * HTTP is closed before the database, because requests that are still running may need it.
 */
async function closeAll(http: FastifyInstance, database: Database): Promise<void> {
  // Closing HTTP waits for running requests. After the three seconds their connections are cut, so
  // that the wait comes to an end.
  const impatience = setTimeout(() => http.server.closeAllConnections(), CLOSING_PATIENCE)
  try {
    await http.close()
  } finally {
    // A timer left behind would keep the process alive for up to three seconds. Both lines also
    // run when closing HTTP fails, so the database is closed in any case.
    clearTimeout(impatience)
    await database.close()
  }
}
