import { requireOptionalNativeModule } from 'expo'

type HostValues = Readonly<Record<string, unknown>>

/** To be awaited once, before the first reading. */
export async function prepareHostValues(): Promise<void> {
  // A device has its values from the start.
}

/** What the host says about the installed build; undefined in a host that was built without it. */
export function readHostValues(): HostValues | undefined {
  const host = requireOptionalNativeModule<{ readonly values: HostValues }>('RuntimeConfigModule')
  return host?.values
}
