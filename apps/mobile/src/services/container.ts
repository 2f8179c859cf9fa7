/** The device's services, each made once over the one local database and shared by all who name its key. */

import type { Database } from '@nozbe/watermelondb'
import type { ProjectionService } from '../database/projections/engine/service'

/**
 * What each key gives. Who registers a service adds its type here by declaration merging, so that this file
 * imports none of them and all of them can import this file.
 */
export interface MobileServices {
  readonly DATABASE: Database
  readonly INVENTORY_PROJECTION_SERVICE: ProjectionService
  readonly PARTNER_ACCOUNT_PROJECTION_SERVICE: ProjectionService
}

type Makers = { readonly [Key in keyof MobileServices]: () => MobileServices[Key] }
type Held<Table> = { -readonly [Key in keyof Table]?: Table[Key] }

const makers: Held<Makers> = {}
const instances: Held<MobileServices> = {}

export const mobileContainer = {
  /** A key that is registered again gets a new instance: the database was opened anew. */
  register<Key extends keyof MobileServices>(key: Key, make: Makers[Key]): void {
    makers[key] = make
    delete instances[key]
  },

  has(key: keyof MobileServices): boolean {
    return key in makers
  },

  resolve<Key extends keyof MobileServices>(key: Key): MobileServices[Key] {
    const made = instances[key]
    if (made !== undefined) return made
    const make = makers[key]
    if (!make) throw new Error(`No service is registered as ${key}`)
    const instance = make()
    instances[key] = instance
    return instance
  },

  /** The next `resolve` makes a new instance. */
  resetInstance(key: keyof MobileServices): void {
    Reflect.deleteProperty(instances, key)
  },
}
