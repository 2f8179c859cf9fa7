/** The printer of each shop on this device, and how the link to it stands. */

import { parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import { create } from 'zustand'
import { createLogger } from '../log/logger'
import type { KeyValueStore } from '../platform/keyValue'
import { DEFAULT_PAPER_SIZE, PAPER_SIZES, type PaperSize } from './paper/templates'
import { type SavedPrinter, savedPrinterSchema } from './savedPrinter'

export type ConnectionStatus = 'connecting' | 'connected' | 'disconnected' | 'reconnecting'

export interface PrinterSettings {
  readonly defaultPrinter: SavedPrinter | null
  readonly paperSize: PaperSize
}

export interface PrinterStore {
  readonly settings: PrinterSettings
  /**
   * This and the last error belong to the running app: keep writes the settings alone, so neither
   * comes back after a restart.
   */
  readonly connectionStatus: ConnectionStatus
  readonly lastError: string | null
  /** True once what was stored has been read, or could not be. */
  readonly hasHydrated: boolean
  readonly currentShopId: string
  readonly currentTenantId: string
  readonly setDefaultPrinter: (printer: SavedPrinter | null) => void
  readonly setPaperSize: (paperSize: PaperSize) => void
  readonly setConnectionStatus: (status: ConnectionStatus) => void
  readonly setLastError: (error: string | null) => void
  readonly setShopContext: (shopId: string, tenantId: string) => void
}

const NO_PRINTER: PrinterSettings = { defaultPrinter: null, paperSize: DEFAULT_PAPER_SIZE }
const STORAGE_KEY = 'printer-settings'

/**
 * Each field falls back by itself. A printer that no longer fits becomes null while a good paper
 * size beside it stays, so one outdated value doesn't cost the shop its other choice.
 */
const settingsSchema = z.object({
  defaultPrinter: savedPrinterSchema.nullable().catch(null),
  paperSize: z.enum(PAPER_SIZES).catch(DEFAULT_PAPER_SIZE),
})
const storedSchema = z.record(z.string(), settingsSchema)

const logger = createLogger('PrinterStore')

/** By business and shop; a business alone has what was chosen last in any of its shops. */
const kept = new Map<string, PrinterSettings>()
let storage: Pick<KeyValueStore, 'get' | 'set'> | undefined

export const usePrinterStore = create<PrinterStore>((set, get) => {
  // Every change of settings goes through here. A choice in shop north of T1 is kept under
  // "T1/north" and under "T1", and then the whole map is written. The write isn't waited for: if
  // it fails, the choice still holds in memory and the failure is logged. Before restorePrinters
  // has given a storage, nothing is written.
  const keep = (changes: Partial<PrinterSettings>) => {
    const { settings: before, currentShopId, currentTenantId } = get()
    const settings = { ...before, ...changes }
    set({ settings })
    kept.set(shopKey(currentTenantId, currentShopId), settings)
    kept.set(currentTenantId, settings)
    storage
      ?.set(STORAGE_KEY, JSON.stringify(Object.fromEntries(kept)))
      .catch((error: unknown) => logger.warn('The printer could not be stored', error))
  }
  return {
    settings: NO_PRINTER,
    connectionStatus: 'disconnected',
    lastError: null,
    hasHydrated: false,
    currentShopId: '',
    currentTenantId: '',
    setDefaultPrinter: (defaultPrinter) => keep({ defaultPrinter }),
    setPaperSize: (paperSize) => keep({ paperSize }),
    setConnectionStatus: (connectionStatus) => set({ connectionStatus }),
    setLastError: (lastError) => set({ lastError }),
    // Looks for the shop's own settings, then for the last of its business, then takes none.
    // Entering a shop keeps nothing: until something is chosen there, it follows the latest choice
    // of the business each time it is entered.
    setShopContext: (currentShopId, currentTenantId) =>
      set({
        currentShopId,
        currentTenantId,
        settings:
          kept.get(shopKey(currentTenantId, currentShopId)) ??
          kept.get(currentTenantId) ??
          NO_PRINTER,
      }),
  }
})

/**
 * For code that runs outside rendering: gives the printer of this moment and subscribes to
 * nothing.
 */
export function getSavedPrinter(): SavedPrinter | null {
  return usePrinterStore.getState().settings.defaultPrinter
}

/** Before the first shop is entered. */
export async function restorePrinters(from: Pick<KeyValueStore, 'get' | 'set'>): Promise<void> {
  try {
    const stored = storedSchema.safeParse(parseStoredJson(await from.get(STORAGE_KEY)))
    // Comes after the read, so that a storage that rejects leaves the map as it was.
    kept.clear()
    for (const [key, settings] of Object.entries(stored.data ?? {})) kept.set(key, settings)
  } catch (error) {
    logger.warn('The printers could not be read', error)
  }
  // Reached after a failed read too, so that later choices are still written and those who wait
  // for hasHydrated can go on. The settings in the state aren't looked up again here; the next
  // setShopContext does that.
  storage = from
  usePrinterStore.setState({ hasHydrated: true })
}

/**
 * The slash sets a shop's key apart from that of its business, as long as no id contains one.
 */
function shopKey(tenantId: string, shopId: string): string {
  return `${tenantId}/${shopId}`
}
