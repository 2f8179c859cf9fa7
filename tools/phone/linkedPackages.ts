/** What a build for Android would have in it: what the code imports isn't there by itself. */

import { runProgram } from '../runProgram'

export async function findLinkedPackages(): Promise<ReadonlySet<string>> {
  const ask = async (command: string) =>
    JSON.parse(
      await runProgram('autolinking', [command, '--platform', 'android', '--json'], {
        cwd: 'apps/mobile',
      }),
    )
  const [expo, reactNative] = await Promise.all([ask('resolve'), ask('react-native-config')])
  const modules: readonly { readonly packageName: string }[] = expo.modules
  return new Set([
    'react-native',
    ...modules.map(({ packageName }) => packageName),
    ...Object.keys(reactNative.dependencies),
  ])
}
