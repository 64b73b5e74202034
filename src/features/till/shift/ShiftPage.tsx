import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet } from 'react-native'

import type { Shift } from '@/core/money/shift'
import { FormBar } from '@/ui/forms/FormBar'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { PastShifts } from './PastShifts'

type ShiftPageProps = PropsWithChildren<{
  subtitle: string
  /** The one button that the page is about. */
  action: ReactNode
  recent: readonly Shift[]
}>

/** What the page looks like with and without an open shift: the present one, and under it those before. */
export function ShiftPage({ subtitle, action, recent, children }: ShiftPageProps) {
  return (
    <Screen>
      <PageHeader title="الوردية" subtitle={subtitle} back />
      <FormScroll contentContainerStyle={styles.page} footer={<FormBar>{action}</FormBar>}>
        {children}
        <PastShifts recent={recent} />
      </FormScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { gap: 14, paddingHorizontal: 16, paddingBottom: 24 } })
