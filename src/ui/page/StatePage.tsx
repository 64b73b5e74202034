import type { ComponentProps } from 'react'
import { StyleSheet } from 'react-native'

import { EmptyState } from './EmptyState'
import { LoadingCard } from './LoadingCard'
import { PageHeader } from './PageHeader'
import { Screen } from './Screen'

type StatePageProps = {
  title: string
  subtitle?: string
  /** Why there is nothing to show. Without it the page is still loading. */
  empty?: ComponentProps<typeof EmptyState>
}

/** A whole page in place of one whose subject is loading, missing, empty or locked. */
export function StatePage({ title, subtitle, empty }: StatePageProps) {
  return (
    <Screen>
      <PageHeader title={title} subtitle={subtitle} back />
      {empty ? <EmptyState {...empty} /> : <LoadingCard style={styles.loading} />}
    </Screen>
  )
}

const styles = StyleSheet.create({ loading: { marginHorizontal: 16 } })
