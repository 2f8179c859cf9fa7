/** What a business has set for everybody in it: one JSON object, in which every setting has its key. */

import {
  ENDPOINTS,
  HANGTAG_CAPTURE_ENABLED_SETTINGS_KEY,
  mergePurchasePricingIntoTenantSettings,
  NEW_ARRIVALS_HOME_ENABLED_SETTINGS_KEY,
  PACK_UNIT_ENABLED_SETTINGS_KEY,
  type Permission,
  readHangtagCaptureSettingsFromTenantSettings,
  readNewArrivalsHomeSettingsFromTenantSettings,
  readPackUnitSettingsFromTenantSettings,
  readPurchasePricingFromTenantSettings,
  readSpecAxisLabelsSettingsFromTenantSettings,
  type SettingSwitch,
  SPEC_AXIS_LABELS_SETTINGS_KEY,
  type SystemPrintSettings,
  settingEditQuerySchema,
  systemPrintSettingsDtoSchema,
  updateHangtagCaptureSettingsSchema,
  updateNewArrivalsHomeSettingsSchema,
  updatePackUnitSettingsSchema,
  updatePurchasePricingSettingsSchema,
  updateSpecAxisLabelsSettingsSchema,
  updateSystemPrintSettingsSchema,
} from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { Refusal, readInput } from '../accounts/refusal'
import { readTenantSettings } from '../accounts/tenantSettings'
import { withCaller, withPermission } from '../accounts/withCaller'
import type { Database } from '../database/database'

/**
 * What addSetting needs to serve one setting with a GET and a PUT. `read` and `write` both get the
 * whole settings object of the business, and `write` returns only the top-level keys to replace.
 */
interface Setting<Edit> {
  readonly path: string
  /** What it takes to change it. Everybody may read it. */
  readonly permission: Permission
  /** Otherwise there is one for the whole business. */
  readonly isOfShop?: true
  readonly schema: z.ZodType<Edit>
  /** What is not stored, or stored wrongly, reads as the default. */
  readonly read: (settings: unknown, caller: Caller) => unknown
  /** The keys that change. */
  readonly write: (
    edit: Edit,
    settings: unknown,
    caller: Caller,
  ) => Readonly<Record<string, unknown>>
}

const { system } = ENDPOINTS
const PRINT_SETTINGS_KEY = 'printSettings'

/** When each setting was last changed, by its path: a device may send an older change later. */
const changeTimesSchema = z
  .object({ changedAt: z.record(z.string(), z.number()) })
  .catch({ changedAt: {} })

/**
 * Registers a GET and a PUT for each setting. A GET reads the business's object and picks its part
 * out of it; a PUT checks the input, merges the changed keys under a row lock and answers with
 * what is then stored. To add a setting, describe it here.
 */
export function addSettingRoutes(http: FastifyInstance, database: Database): void {
  // Generic so that Edit is inferred anew for each setting, which makes the compiler check that
  // `write` takes what `schema` yields.
  const add = <Edit>(setting: Setting<Edit>) => addSetting(http, database, setting)
  add({
    path: system.specAxisLabelsSettings,
    permission: 'settings.merchant.edit',
    schema: updateSpecAxisLabelsSettingsSchema,
    read: readSpecAxisLabelsSettingsFromTenantSettings,
    write: (labels) => ({ [SPEC_AXIS_LABELS_SETTINGS_KEY]: labels }),
  })
  add({
    path: system.printSettings,
    permission: 'settings.merchant.edit',
    schema: updateSystemPrintSettingsSchema,
    read: readPrintSettings,
    write: (print) => ({ [PRINT_SETTINGS_KEY]: print }),
  })
  add({
    path: system.purchasePricingSettings,
    permission: 'settings.pricing.edit',
    isOfShop: true,
    schema: updatePurchasePricingSettingsSchema,
    read: (settings, { shopId }) => readPurchasePricingFromTenantSettings(settings, shopId),
    // All shops share one stored object, so the edit has to be merged into the current settings.
    // That is why `write` receives them as well.
    write: (pricing, settings, { shopId }) =>
      mergePurchasePricingIntoTenantSettings(settings, shopId, pricing),
  })
  add(
    switchSetting(HANGTAG_CAPTURE_ENABLED_SETTINGS_KEY, {
      path: system.hangtagCaptureSettings,
      schema: updateHangtagCaptureSettingsSchema,
      read: readHangtagCaptureSettingsFromTenantSettings,
    }),
  )
  add(
    switchSetting(PACK_UNIT_ENABLED_SETTINGS_KEY, {
      path: system.packUnitSettings,
      schema: updatePackUnitSettingsSchema,
      read: readPackUnitSettingsFromTenantSettings,
    }),
  )
  add(
    switchSetting(NEW_ARRIVALS_HOME_ENABLED_SETTINGS_KEY, {
      path: system.newArrivalsHomeSettings,
      schema: updateNewArrivalsHomeSettingsSchema,
      read: readNewArrivalsHomeSettingsFromTenantSettings,
    }),
  )
}

/**
 * For settings that are a single on/off value. The bare boolean is stored under the key, not the
 * object that was sent, and all of them need the same permission.
 */
function switchSetting(
  key: string,
  setting: Pick<Setting<SettingSwitch>, 'path' | 'schema' | 'read'>,
): Setting<SettingSwitch> {
  return {
    ...setting,
    permission: 'settings.merchant.edit',
    write: ({ enabled }) => ({ [key]: enabled }),
  }
}

/**
 * Parses without throwing. If the key is missing or its value doesn't fit, the whole group falls
 * back to the schema's defaults, so settings that can't be read never block the page.
 */
function readPrintSettings(settings: unknown): SystemPrintSettings {
  const stored = z
    .object({ [PRINT_SETTINGS_KEY]: systemPrintSettingsDtoSchema })
    .safeParse(settings)
  return stored.data?.[PRINT_SETTINGS_KEY] ?? systemPrintSettingsDtoSchema.parse({})
}

/**
 * The PUT needs the setting's permission, while the GET only needs a signed-in caller.
 */
function addSetting<Edit>(http: FastifyInstance, database: Database, setting: Setting<Edit>): void {
  const { path, permission, isOfShop, schema, read } = setting
  http.get(
    path,
    withCaller(database, async (caller) =>
      read(await readTenantSettings(database, caller.tenantId), caller),
    ),
  )
  http.put(
    path,
    withPermission(database, permission, async (caller, { body, query }) => {
      const edit = readInput(schema, body)
      if (edit instanceof Refusal) return edit
      const sent = readInput(settingEditQuerySchema, query)
      if (sent instanceof Refusal) return sent
      // The device sends the age of its edit, not a time, so a wrong clock on the device does no
      // harm. At server time 1,000,000 an edit with editedAgo 60,000 counts as made at 940,000.
      const editedAt = Date.now() - sent.editedAgo
      // A setting of a shop gets its own change time for each shop; otherwise a newer edit in one
      // shop would block an older one in another.
      const name = isOfShop ? `${path}/${caller.shopId}` : path
      const write = (settings: unknown) => {
        const { changedAt } = changeTimesSchema.parse(settings)
        // A newer change is already stored, so nothing is written over it, and the caller gets the
        // newer value back. Equal times let the later arrival win. A setting without a recorded
        // time counts as changed at 0, so its first edit goes through.
        if ((changedAt[name] ?? 0) > editedAt) return {}
        const changes = setting.write(edit, settings, caller)
        // The merge in changeSettings is shallow, so the times of the other settings must be
        // copied along or they would be lost.
        return { ...changes, changedAt: { ...changedAt, [name]: editedAt } }
      }
      return read(await changeSettings(database, caller, write), caller)
    }),
  )
}

/** `write` gives the keys that change, made of what is stored. */
export function changeSettings(
  database: Database,
  { tenantId }: Pick<Caller, 'tenantId'>,
  write: (settings: unknown) => Readonly<Record<string, unknown>>,
): Promise<unknown> {
  // The update that changes nothing also makes `returning` yield a row that already exists; with
  // `do nothing` it would yield none. A business without settings starts from an empty object.
  return database.transaction(async (sql) => {
    // Locks the row, so that of two changes made at once neither is lost.
    const [stored] = await sql.query<{ readonly settings: object }>(
      `insert into tenant_settings (tenant_id, settings) values ($1, '{}')
       on conflict (tenant_id) do update set settings = tenant_settings.settings
       returning settings`,
      [tenantId],
    )
    // Merges top-level keys only: a key that `write` returns replaces the stored value whole, and
    // the others stay. `write` has to run here, inside the transaction, because only now is what
    // it sees sure to be current.
    const settings = { ...stored?.settings, ...write(stored?.settings) }
    await sql.query('update tenant_settings set settings = $1::jsonb where tenant_id = $2', [
      JSON.stringify(settings),
      tenantId,
    ])
    return settings
  })
}
