import { useLocalSearchParams } from 'expo-router'

import { PublicDocumentPage } from '@/features/share/PublicDocumentPage'

export default function PublicDocumentRoute() {
  const { t } = useLocalSearchParams<{ t?: string }>()
  return <PublicDocumentPage key={t} token={t ?? ''} />
}
