import NetInfo from '@react-native-community/netinfo'

/**
 * Makes "internet reachable" mean that this address answers. Call it before anyone watches the network: the
 * library forgets its listeners here.
 */
export function testReachabilityWith(address: string): void {
  NetInfo.configure({
    reachabilityUrl: address,
    reachabilityMethod: 'GET',
    reachabilityTest: async (response) => response.ok,
    reachabilityShortTimeout: 1_000,
    reachabilityLongTimeout: 15_000,
    reachabilityRequestTimeout: 1_500,
    useNativeReachability: false,
  })
}
