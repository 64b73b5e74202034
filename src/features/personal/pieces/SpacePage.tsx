import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { FormScroll } from '@/ui/keyboard/FormScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { closeSwipes } from '@/ui/rows/openRow'

type SpacePageProps = PropsWithChildren<{
  title: string
  subtitle?: string
  action?: ReactNode
  /** Lies over the page: a bar that tells what just happened. */
  over?: ReactNode
}>

/** A page of the space: one column of cards, some of which may hold fields. */
export function SpacePage({ title, subtitle, action, over, children }: SpacePageProps) {
  const { bottom } = useSafeAreaInsets()
  return (
    <Screen>
      <PageHeader title={title} subtitle={subtitle} back action={action} />
      <FormScroll
        showsVerticalScrollIndicator={false}
        onScrollBeginDrag={closeSwipes}
        contentContainerStyle={[styles.column, { paddingBottom: bottom + (over ? 96 : 24) }]}
      >
        {children}
      </FormScroll>
      {over}
    </Screen>
  )
}

const styles = StyleSheet.create({ column: { gap: 14, paddingHorizontal: 16 } })
