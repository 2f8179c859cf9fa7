/*
 * Lists the network state and the outcome of the storage checks as rows of one card, with a button
 * to try the vibration. Two hooks feed it: one follows the network through a subscription, the
 * other runs the checks on mounting and whenever the application becomes active.
 */
import { useEffect, useState } from 'react'
import { Text, View } from 'react-native'
import { watchAppState } from '../../platform/appState'
import { type NetworkState, watchNetwork } from '../../platform/network'
import { vibrate } from '../../platform/vibration'
import { checkDevice } from './deviceChecks'
import { look } from './look'
import { Card, TextButton } from './parts'

/** What the application needs of this device besides the database, tried out rather than assumed. */
export function DeviceCard() {
  const network = useNetwork()
  const checks = useDeviceChecks()
  return (
    <Card title="这台设备">
      <Finding name="网络" result={describeNetwork(network)} />
      {checks.map(([name, result]) => (
        <Finding key={name} name={name} result={result} />
      ))}
      <TextButton text="试试振动" onPress={vibrate} />
    </Card>
  )
}

function Finding({ name, result }: { readonly name: string; readonly result: string }) {
  return (
    <View style={look.row}>
      <Text style={look.rowText}>{name}</Text>
      <Text style={look.quiet}>{result}</Text>
    </View>
  )
}

function useNetwork(): NetworkState | undefined {
  const [network, setNetwork] = useState<NetworkState>()
  // What `watchNetwork` returns is the effect's cleanup, so the watching ends with the card.
  useEffect(() => watchNetwork(setNetwork), [])
  return network
}

function describeNetwork(network: NetworkState | undefined): string {
  // The loose comparison covers both no report yet and a report that leaves the connection
  // undecided; neither may pass for being offline.
  if (network?.isConnected == null) return '正在检测'
  return network.isConnected ? '已连接' : '未连接，可继续使用'
}

/** Tried again on return to the foreground: storage may have been cleared in the system's settings. */
function useDeviceChecks() {
  // Empty until the first check is done, so the card starts with the network row alone. Later
  // results replace the list as a whole, and the old ones stay visible meanwhile.
  const [checks, setChecks] = useState<Awaited<ReturnType<typeof checkDevice>>>([])
  useEffect(() => {
    const check = () => void checkDevice().then(setChecks)
    check()
    return watchAppState((state) => {
      if (state === 'active') check()
    })
  }, [])
  return checks
}
