import { Platform } from 'react-native'

import { closeSwipes } from './openRow'

/** What every recycling list of record rows is given. Its items are known by their `key`. */
export const RECORD_LIST = {
  keyExtractor: ({ key }: { readonly key: string }) => key,
  keyboardShouldPersistTaps: 'handled',
  onScrollBeginDrag: closeSwipes,
  // A browser does not tell when a scroll begins.
  onScroll: Platform.OS === 'web' ? closeSwipes : undefined,
  // Holding on to a row would scroll the page whenever a filter or a new record changes what stands above it.
  maintainVisibleContentPosition: { disabled: true },
} as const
