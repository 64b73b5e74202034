/** Whether the device still holds the books of its user. With a server it may begin without any, and fetches them. */
import type { findBooks as FindBooks } from '@/platform/local/findBooks'

export const findBooks: typeof FindBooks = process.env.EXPO_PUBLIC_FIREBASE_API_KEY
  ? async () => 'kept'
  : require('@/platform/local/findBooks').findBooks
