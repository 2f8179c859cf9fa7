import { QueryClient } from '@tanstack/react-query'

/** The one cache of reports and of what the server was asked. */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      retry: 1,
      refetchOnWindowFocus: false,
      // Reports and stock read the local database, which answers without a network too.
      networkMode: 'always',
    },
  },
})
