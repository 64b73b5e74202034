/*
 * Offers to turn old invoices into migrated totals, carries it out and tells how it went. Control
 * runs from a small row to the card, from there to a confirming alert, and then to start, which
 * calls runRepair and reports its progress. While that runs, the progress bar takes the place of
 * row and card. The outcome is kept in local state, apart from the plan, so it can still be read
 * when there is no plan any more.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { dismissRepair, runRepair } from '@/books/imports/migration/repair'
import type { RepairOptions, RepairPlan } from '@/core/imports/migration/repairPlan'
import { isolate } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { useRunProgress } from '@/features/imports/useRunProgress'
import { firstOf } from '@/features/imports/words'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useRepairOffer, useRepairPlan } from '@/store/views/imports'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { RunProgress } from '@/ui/notices/RunProgress'
import { alertRefusal, refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'

const TITLE = 'صحّح المبيعات المرحّلة'

/** Old sales that were typed in as invoices can become totals. The outcome stays when none of them is left. */
export function RepairOffer() {
  const can = useCapabilities()
  const offer = useRepairOffer()
  const repair = useRepairPlan()
  const { progress, run } = useRunProgress()
  const [outcome, setOutcome] = useState<Notice>()
  const [isAsked, setAsked] = useState(false)
  // Both permissions are needed, as the repair changes settings-level figures and deletes
  // invoices. The check stands below the hooks because React needs the same hooks in the same
  // order on every render.
  if (!can.manageSettings || !can.deleteDocuments) return null

  // The plan gives just the number of steps for the progress bar. runRepair receives the options
  // and not the plan.
  const start = ({ options, plan }: { options: RepairOptions; plan: RepairPlan }) => {
    // An earlier outcome is cleared first, or it would stand beside the progress of the new run.
    setOutcome(undefined)
    return run(plan.targets.length, async (onProgress) => {
      try {
        // Two kinds of failure are kept apart. Invoices that could not be converted come back in
        // failed and make a warning next to the count of those that were, while a thrown error
        // means no counts at all and ends in the catch.
        const { converted, failed } = await runRepair(options, can, onProgress)
        const failures = failed.map(({ label, message }) => `${label}: ${message}`)
        const lines = [`صُحّحت ${counted(converted, NOUNS.invoice)}.`]
        setOutcome(
          failures.length > 0
            ? { tone: 'warn', lines: [...lines, `تعذّر الباقي:\n${firstOf(failures)}`] }
            : { tone: 'paid', lines },
        )
      } catch (error) {
        setOutcome({ tone: 'debt', lines: [refusalText(error, 'تعذّر التصحيح.')] })
      }
    })
  }

  // The card opens by itself while the offer stands, or after the row was pressed. Without a plan
  // there is neither row nor card, whatever the offer says.
  const isShown = repair && (offer?.offer || isAsked)
  return (
    <>
      {(repair || outcome || progress) && <Section>{TITLE}</Section>}
      <View style={outcome && styles.outcome}>
        <NoticeRow notice={outcome} onDismiss={() => setOutcome(undefined)} />
      </View>
      {progress && <RunProgress title="جارٍ التصحيح…" label="تقدّم التصحيح" {...progress} />}
      {!progress && repair && !isShown && (
        <Group>
          <Row
            icon="history"
            label={TITLE}
            hint={`${counted(offer?.count ?? 0, NOUNS.invoice)} تبدو مبيعات قديمة`}
            expanded={false}
            onPress={() => setAsked(true)}
          />
        </Group>
      )}
      {!progress && isShown && (
        <RepairCard
          {...repair}
          flat={offer?.count ?? 0}
          onStart={() => start(repair)}
          onLater={() => {
            // Without this a card that was opened from the row would stay open, since isAsked
            // alone is enough to show it. The count goes along with the dismissal, and a failure
            // to write it is told in an alert.
            setAsked(false)
            dismissRepair(offer?.count ?? 0).catch(alertRefusal)
          }}
        />
      )}
    </>
  )
}

/**
 * The two counts differ: flat is how many invoices look like old sales, and plan.targets are the
 * ones that this repair would change. With 12 and 9, the text names both, and the button names 9.
 */
type RepairCardProps = {
  plan: RepairPlan
  flat: number
  onStart: () => void
  onLater: () => void
}

function RepairCard({ plan, flat, onStart, onLater }: RepairCardProps) {
  const invoices = (count: number) => counted(count, NOUNS.invoice)
  const decimals = useSetting('decimals')
  const dateFormat = useSetting('dateFormat')
  const { startDate, targets, kept, total, owed } = plan
  // Nothing is changed by the button of the card itself. onStart is called from the second button
  // of this alert, and cancelling leaves the card as it was.
  const ask = () =>
    showAlert({
      title: 'تصحيح المبيعات المرحّلة؟',
      message: 'تذهب الفواتير إلى «سلة المحذوفات» وتُحفظ إجمالياتها مبيعاتٍ مرحّلة. يمكنك التراجع من هنا.',
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'صحّح الآن', style: 'destructive', onPress: onStart },
      ],
    })
  const totalText = formatMoney(total, decimals)
  // The sign is dropped for the sentence, so 250 and -250 read the same.
  const owedText = formatMoney(Math.abs(owed), decimals)
  return (
    <Card style={styles.card}>
      <Muted>
        {`في دفاترك ${invoices(flat)} تبدو مبيعات قديمة أُدخلت فواتير، فالربح والمخزون على غير حقيقتهما. قبل ${isolate(formatDay(startDate, dateFormat))}: تُصحَّح ${invoices(targets.length)} فتصير مبيعات مرحّلة بـ ${totalText}، وينتقل ما بقي على الزبائن منها (${owedText}) إلى أرصدتهم الافتتاحية، فلا يتغيّر ما على أحد. وتبقى ${invoices(kept.length)} كما هي.`}
      </Muted>
      <Button variant="secondary" disabled={targets.length === 0} onPress={ask}>
        {`صحّح ${invoices(targets.length)}`}
      </Button>
      <TextLink label="ليس الآن" tone="soft" onPress={onLater} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 }, outcome: { marginBottom: 10 } })
