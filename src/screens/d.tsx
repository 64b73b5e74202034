import { useLocalSearchParams } from 'expo-router'

import { PublicDocumentPage } from '@/features/share/PublicDocumentPage'
import { SharedFilePage } from '@/features/share/SharedFilePage'

/** What was sent as a link: a document of the books, or a file that was attached to them. */
export default function PublicDocumentRoute() {
  const { t, f } = useLocalSearchParams<{ t?: string; f?: string }>()
  return f ? <SharedFilePage key={f} token={f} /> : <PublicDocumentPage key={t} token={t ?? ''} />
}
