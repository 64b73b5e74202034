/** Whether the device still holds the books of its user. With a server it may begin without any, and fetches them. */
type LocalBooks = typeof import('@/platform/local/findBooks')

export const { findBooks, areBooksReadable }: Pick<LocalBooks, 'findBooks' | 'areBooksReadable'> = process.env
  .EXPO_PUBLIC_FIREBASE_API_KEY
  ? { findBooks: async () => 'kept', areBooksReadable: async () => true }
  : require('@/platform/local/findBooks')
