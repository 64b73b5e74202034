import { useState } from 'react'

import { type ImportUndoResult, previewImportUndo, undoImport } from '@/books/imports/undoImport'
import { batchWords, IMPORT_NOUNS, type ImportBatch } from '@/core/imports/importBatches'
import { type KeptRecord, undoSize } from '@/core/imports/undoPlan'
import { counted } from '@/core/values/counted'
import { clockOf, formatDay, isoDay } from '@/core/values/days'
import { showAlert } from '@/platform/device/alerts'
import { useImportBatches } from '@/store/views/imports'
import { TextLink } from '@/ui/forms/TextLink'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { RunProgress } from '@/ui/notices/RunProgress'
import { alertRefusal } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Muted } from '@/ui/text/Muted'
import { useRunProgress } from './useRunProgress'
import { firstOf } from './words'

/** What was imported and is still in the books, each with the way to take it back. */
export function EarlierImports({ onUndo }: { onUndo: () => void }) {
  const { progress, run } = useRunProgress()
  const [notice, setNotice] = useState<Notice>()

  async function undo(batch: ImportBatch, size: number): Promise<void> {
    setNotice(undefined)
    onUndo()
    await run(size, async (onProgress) => {
      try {
        setNotice(noticeOf(await undoImport(batch.batch, batch.file, onProgress)))
      } catch (error) {
        alertRefusal(error, 'تعذّر التراجع')
      }
    })
  }

  async function ask(batch: ImportBatch): Promise<void> {
    try {
      const plan = await previewImportUndo(batch.batch)
      const size = undoSize(plan)
      if (size === 0) {
        showAlert({ title: 'لا شيء يُتراجع عنه', message: keptWords(plan.kept) })
        return
      }
      const message = [
        `يخرج من دفاترك ${counted(size, IMPORT_NOUNS.record)} مما أضافه هذا الاستيراد.`,
        keptWords(plan.kept),
      ]
      showAlert({
        title: 'التراجع عن هذا الاستيراد؟',
        message: message.filter(Boolean).join('\n\n'),
        buttons: [
          { text: 'إلغاء', style: 'cancel' },
          { text: 'نعم، تراجع', style: 'destructive', onPress: () => undo(batch, size) },
        ],
      })
    } catch (error) {
      alertRefusal(error, 'تعذّر التراجع')
    }
  }

  if (progress) return <RunProgress title="جارٍ التراجع…" label="تقدّم التراجع" {...progress} />
  return (
    <>
      <NoticeRow notice={notice} onDismiss={() => setNotice(undefined)} />
      <BatchList onUndo={ask} />
    </>
  )
}

function BatchList({ onUndo }: { onUndo: (batch: ImportBatch) => void }) {
  const batches = useImportBatches()
  if (!batches?.length) return null
  return (
    <Panel title="ما استوردته من قبل" icon="history" count={batches.length}>
      {batches.map((batch) => {
        const title = batch.file ?? 'ملف'
        const made = `${formatDay(isoDay(Date.parse(batch.at)))} ${clockOf(batch.at)}`
        return (
          <PanelRow
            key={batch.batch}
            title={title}
            subtitle={batchWords(batch)}
            subtitleLines={2}
            below={<Muted size={11.5}>{[made, batch.byName].filter(Boolean).join(' · ')}</Muted>}
            trailing={
              <TextLink
                label="تراجع"
                tone="debt"
                accessibilityLabel={`تراجع عن ${title}، ${made}`}
                onPress={() => onUndo(batch)}
              />
            }
          />
        )
      })}
    </Panel>
  )
}

function noticeOf({ done, kept, failed }: ImportUndoResult): Notice {
  const failures = failed.map(({ name, message }) => (name ? `${name}: ${message}` : message))
  return {
    tone: failed.length > 0 ? 'warn' : 'paid',
    lines: [
      `تم التراجع: خرج من دفاترك ${counted(done, IMPORT_NOUNS.record)}.`,
      keptWords(kept),
      failures.length > 0 ? `تعذّر الباقي:\n${firstOf(failures)}` : '',
    ].filter(Boolean),
  }
}

function keptWords(kept: readonly KeptRecord[]): string {
  if (kept.length === 0) return ''
  const lines = kept.map(({ name, reason }) => (name ? `${name}: ${reason}` : reason))
  return `يبقى ${counted(kept.length, IMPORT_NOUNS.record)}:\n${firstOf(lines)}`
}
