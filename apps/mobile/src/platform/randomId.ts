import { randomUUID } from 'expo-crypto'

/** A version 4 UUID from the system's secure random numbers. */
export const randomId: () => string = randomUUID
