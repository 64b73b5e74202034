/*
 * Lists what a migration wrote and can still be taken back, and undoes it after a question.
 * askForMove and askForRepair each put together a question whose consent runs through undo, which
 * shows progress and turns errors into alerts. The result comes back as a notice above the list.
 * While an undo runs, its progress replaces the whole section.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { scopeOf, undoMigration } from '@/books/imports/migration/undoMigration'
import { undoRepair } from '@/books/imports/migration/undoRepair'
import { previewImportUndo } from '@/books/imports/undoImport'
import { IMPORT_NOUNS } from '@/core/imports/importBatches'
import { MIGRATION_STEPS } from '@/core/imports/migration/migrationStatus'
import { openingBefore } from '@/core/imports/migration/openingBefore'
import { undoSize } from '@/core/imports/undoPlan'
import type { MigrationRepair, MigrationStep } from '@/core/settings/areaSettings'
import { counted, countedSubject, NOUNS } from '@/core/values/counted'
import { formatDay, isoDay } from '@/core/values/days'
import { keptWords, undoneNotice } from '@/features/imports/undoWords'
import { useRunProgress } from '@/features/imports/useRunProgress'
import { firstOf } from '@/features/imports/words'
import { showAlert } from '@/platform/device/alerts'
import { getCapabilities } from '@/store/team/capabilities'
import { useUndoableSteps } from '@/store/views/imports'
import { useSetting } from '@/store/views/settings'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { RunProgress } from '@/ui/notices/RunProgress'
import { alertRefusal } from '@/ui/notices/refusals'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'

const FAILED = 'تعذّر التراجع'

type Question = { readonly title: string; readonly message: string; readonly onAgree: () => void }

/**
 * The question that steps, repairs and the whole move share. onAgree runs from the destructive
 * button alone, so cancelling changes nothing.
 */
function ask({ title, message, onAgree }: Question): void {
  showAlert({
    title,
    message,
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'نعم، تراجع', style: 'destructive', onPress: onAgree },
    ],
  })
}

/** What the move has written can be taken back: a step, a repair, or all of it. */
export function TakeBack() {
  const steps = useUndoableSteps() ?? []
  const migration = useSetting('migration')
  const opening = useSetting('opening')
  const dateFormat = useSetting('dateFormat')
  const repairs = migration?.repairs ?? []
  const { progress, run } = useRunProgress()
  const [notice, setNotice] = useState<Notice>()

  // The total is the length of the progress bar, and work does the undoing. The catch keeps a
  // failure from leaving run as a rejection, and tells it in an alert.
  const undo = (total: number, work: Parameters<typeof run>[1]) =>
    run(total, async (onProgress) => {
      // The old notice goes before the work begins. If the work then fails, the alert stands alone
      // and no earlier success is left on the page.
      setNotice(undefined)
      try {
        await work(onProgress)
      } catch (error) {
        alertRefusal(error, FAILED)
      }
    })

  /** Without a step, the whole move. */
  async function askForMove(title: string, step?: MigrationStep): Promise<void> {
    // The preview can fail before there is a question to ask. Then the alert comes in its place,
    // and nothing has been undone.
    try {
      // A step without a scope has no records to count, so it skips the preview and its size is 0.
      // The whole move has no step and is always previewed, with no scope to narrow it.
      const hasRecords = !step || scopeOf(step)
      const plan = hasRecords
        ? await previewImportUndo(migration?.batch ?? '', step && scopeOf(step))
        : undefined
      const size = plan ? undoSize(plan) : 0
      // Just the names of the restored figures are taken from here, for the question. The notice
      // afterwards uses what undoMigration reports as restored.
      const figures = migration ? openingBefore(opening, migration, step).restored : []
      // Parts that do not apply are false or empty and are filtered out before joining. With a
      // size of 0 and two figures to restore, the message begins with the figures.
      const message = [
        size > 0 && `يخرج من دفاترك ${countedSubject(size, IMPORT_NOUNS.record)}.`,
        figures.length > 0 && `يعود إلى ما كان عليه قبل الانتقال: ${figures.join('، ')}.`,
        keptWords(plan?.kept ?? []),
      ]
      // The size was measured for the question and now serves as the length of the progress.
      // undoMigration is given the step, not the previewed plan.
      const onAgree = () =>
        undo(size, async (onProgress) => {
          const result = await undoMigration(step, onProgress)
          setNotice(undoneNotice(result, result.restored))
        })
      ask({ title: `${title}؟`, message: message.filter(Boolean).join('\n\n'), onAgree })
    } catch (error) {
      alertRefusal(error, FAILED)
    }
  }

  // No preview is needed here, because the repair itself carries the number of its invoices.
  function askForRepair(repair: MigrationRepair): void {
    const onAgree = () =>
      undo(repair.invoices, async () => {
        // The capabilities are read when the user agrees, not when the page was drawn, so a change
        // in between counts.
        const { invoices } = await undoRepair(repair, getCapabilities())
        const refused = invoices.refused.map(({ item, message }) => `${item.label}: ${message}`)
        // With 8 invoices back and 2 refused the tone is a warning and the refusals get a line of
        // their own. With none refused, the single line about the returned ones remains.
        setNotice({
          tone: refused.length > 0 ? 'warn' : 'paid',
          lines: [
            `عادت إلى دفاترك ${countedSubject(invoices.done.length, NOUNS.invoice)}.`,
            ...(refused.length > 0 ? [`تعذّر الباقي:\n${firstOf(refused)}`] : []),
          ],
        })
      })
    ask({
      title: 'التراجع عن التصحيح؟',
      message: `تعود ${countedSubject(repair.invoices, NOUNS.invoice)} من «سلة المحذوفات»، وتُحذف إجمالياتها.`,
      onAgree,
    })
  }

  const titles = new Map<MigrationStep, string>(MIGRATION_STEPS.map(({ step, title }) => [step, title]))
  // The notice is asked for separately below, so the heading stays over it even when the last
  // thing that could be undone is gone.
  const hasAny = steps.length > 0 || repairs.length > 0
  // This return must stay below the hooks. It also takes the rows away, so no second undo can be
  // started from this list meanwhile.
  if (progress) return <RunProgress title="جارٍ التراجع…" label="تقدّم التراجع" {...progress} />
  return (
    <>
      {(hasAny || notice) && <Section>التراجع</Section>}
      <View style={notice && styles.notice}>
        <NoticeRow notice={notice} onDismiss={() => setNotice(undefined)} />
      </View>
      {hasAny && (
        <Group>
          {repairs.map((repair, index) => (
            <Row
              key={repair.batch}
              divided={index > 0}
              label="تراجع عن تصحيح المبيعات"
              hint={`${counted(repair.invoices, NOUNS.invoice)}، ${formatDay(isoDay(Date.parse(repair.at)), dateFormat)}`}
              onPress={() => askForRepair(repair)}
            />
          ))}
          {steps.map((step, index) => (
            <Row
              key={step}
              divided={index + repairs.length > 0}
              label={`تراجع عن «${titles.get(step)}»`}
              onPress={() => askForMove(`التراجع عن «${titles.get(step)}»`, step)}
            />
          ))}
          {/* It forgets the repairs, and with them the way back to their invoices. */}
          {steps.length > 0 && repairs.length === 0 && (
            <Row
              divided
              tone="danger"
              label="تراجع عن الانتقال كله"
              onPress={() => askForMove('التراجع عن الانتقال كله')}
            />
          )}
        </Group>
      )}
    </>
  )
}

const styles = StyleSheet.create({ notice: { marginBottom: 10 } })
