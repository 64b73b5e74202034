/*
 * Shows how far a business has come in moving from an older system, and opens the page for each
 * step. The steps arrive from the store with title, detail and state, and StepRow turns each into
 * a row whose target comes from PAGE_OF_STEP. Before a page opens, a record of the move is
 * requested, so that the figures before the first change are kept. Stocktake appears below once
 * counting the shelves makes sense, followed by RepairOffer and TakeBack.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'

import { ensureMigration } from '@/books/imports/migration/moveRecord'
import type { StepStatus } from '@/core/imports/migration/migrationStatus'
import { negativeStock } from '@/core/reports/stockFigures'
import type { MigrationStep } from '@/core/settings/areaSettings'
import { isolate } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useCapabilities } from '@/store/team/capabilities'
import { useMigrationStatus } from '@/store/views/imports'
import { useHasModule, useSetting } from '@/store/views/settings'
import { viewHook } from '@/store/views/view'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { RepairOffer } from './RepairOffer'
import { TakeBack } from './TakeBack'

/** Earlier sales arrive with the assistant alone, so their step only tells how it stands. */
const PAGE_OF_STEP = {
  start: '/settings/opening',
  products: '/settings/import?kind=products&move=1',
  customers: '/settings/import?kind=customers&move=1',
  suppliers: '/settings/import?kind=suppliers&move=1',
  money: '/settings/opening',
  priorSales: undefined,
} as const satisfies Record<MigrationStep, string | undefined>

/** A business that has kept its books elsewhere moves in, step by step. */
export function MigrateScreen() {
  // Undefined until the status is there; the step list and the stocktake wait for it, while the
  // introduction, RepairOffer and TakeBack are drawn at once.
  const steps = useMigrationStatus()?.steps
  return (
    <SettingsPage title="الانتقال من نظام قديم">
      <Card style={styles.card}>
        <Text bold>انقل نشاطك من نظامك القديم</Text>
        <Muted>
          يوم البداية، ثم الأصناف وقيمتها، وما على الزبائن وما للموردين، والنقدية والمصارف. والمبيعات القديمة
          تُحفظ إجماليات للمقارنة فقط.
        </Muted>
      </Card>
      {steps && (
        <>
          <Section>الخطوات</Section>
          <Group>
            {steps.map((step, index) => (
              <StepRow key={step.step} {...step} divided={index > 0} />
            ))}
          </Group>
          <Stocktake isDone={steps.some(({ step, done }) => step === 'products' && done)} />
        </>
      )}
      <RepairOffer />
      <TakeBack />
    </SettingsPage>
  )
}

function StepRow({ step, title, done, detail, divided }: StepStatus & { divided: boolean }) {
  const dateFormat = useSetting('dateFormat')
  // Two steps share the opening page. The step for prior sales has none, so open becomes undefined
  // and its row gets no press handler.
  const page = PAGE_OF_STEP[step]
  const open =
    page &&
    (() => {
      // It remembers the figures as they are now, before the first of them changes.
      ensureMigration().catch(alertRefusal)
      // Does not wait for the record: the page opens at once, and a failure to make the record is
      // told by an alert.
      router.push(page)
    })
  // Days inside the detail arrive in ISO form and are rewritten in the user's format: 2026-10-26
  // becomes 26.10.2026 under dmy-dot. Each is isolated so that its digits keep their order within
  // right-to-left text.
  return (
    <Row
      divided={divided}
      icon={done ? 'clipboard-list' : 'flag'}
      label={done ? `تم: ${title}` : title}
      hint={detail.replace(/\d{4}-\d\d-\d\d/g, (day) => isolate(formatDay(day, dateFormat)))}
      onPress={open}
    />
  )
}

/**
 * Reads both facts from the catalogue in one view. A catalogue that is not there yet counts as
 * having no tracked product, which keeps the stocktake hidden.
 */
const useShelves = viewHook(({ catalog }) => ({
  tracked: (catalog ?? []).some(({ trackStock }) => trackStock),
  belowZero: negativeStock(catalog).items.length,
}))

function Stocktake({ isDone }: { isDone: boolean }) {
  const { manageCatalogue } = useCapabilities()
  const { tracked, belowZero } = useShelves()
  const hasPage = useHasModule('stock')
  // The user must be allowed to manage the catalogue, the stock module must be on, and some
  // product must track stock. Then one of two reasons is enough: the products step is done, or a
  // quantity is below zero. With 3 products below zero the row shows even before that step is
  // done.
  if (!manageCatalogue || !hasPage || !tracked || !(isDone || belowZero > 0)) return null
  // Starts with its own comma, because it is spliced into the hint before the full stop; when
  // empty, the sentence still closes properly.
  const lacking = belowZero > 0 ? `، وكمية ${counted(belowZero, NOUNS.product)} فيها الآن أقل من صفر` : ''
  return (
    <>
      <Section>البضاعة</Section>
      <Group>
        <Row
          icon="box"
          label="جرد المخزون"
          hint={`عُدّ الرفوف مرة واحدة لتبدأ الدفاتر من الموجود فعلًا${lacking}.`}
          onPress={() => router.push('/stocktake')}
        />
      </Group>
    </>
  )
}

const styles = StyleSheet.create({ card: { gap: 6 } })
