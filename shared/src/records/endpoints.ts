/** Where device and server meet, relative to the server's address. */
export const API_ENDPOINTS = {
  AUTH: '/api/auth',
  SYNC: { PULL: '/api/sync/pull', PUSH: '/api/sync/push' },
  NEW_ARRIVALS: '/api/new-arrivals',
  MEDIA: '/api/media',
} as const
