/*
 * Lists earlier imports and takes one back after a question. Pressing the link previews the undo,
 * the answer starts it, and its progress stands in place of the list until it ends with a notice
 * or an alert. Imports that belong to a move from another system are not undone here but sent to
 * the page of that move.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { previewImportUndo, undoImport } from '@/books/imports/undoImport'
import { batchWords, IMPORT_NOUNS, type ImportBatch } from '@/core/imports/importBatches'
import { undoSize } from '@/core/imports/undoPlan'
import { counted } from '@/core/values/counted'
import { clockOf, formatDay, isoDay } from '@/core/values/days'
import { showAlert } from '@/platform/device/alerts'
import { useImportBatches } from '@/store/views/imports'
import { useSetting } from '@/store/views/settings'
import { TextLink } from '@/ui/forms/TextLink'
import { Caution } from '@/ui/notices/Caution'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { RunProgress } from '@/ui/notices/RunProgress'
import { alertRefusal } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Muted } from '@/ui/text/Muted'
import { keptWords, undoneNotice } from './undoWords'
import { useRunProgress } from './useRunProgress'

/** What was imported and is still in the books, each with the way to take it back. */
export function EarlierImports({ onUndo }: { onUndo: () => void }) {
  const { progress, run } = useRunProgress()
  const [notice, setNotice] = useState<Notice>()

  // Clears the last notice and tells the parent before any work starts. A failure is caught inside
  // the run, so it ends in an alert and not in a rejected promise that the button would leave
  // unhandled.
  async function undo(batch: ImportBatch, size: number): Promise<void> {
    setNotice(undefined)
    onUndo()
    await run(size, async (onProgress) => {
      try {
        setNotice(undoneNotice(await undoImport(batch.batch, batch.file, onProgress)))
      } catch (error) {
        alertRefusal(error, 'تعذّر التراجع')
      }
    })
  }

  async function ask(batch: ImportBatch): Promise<void> {
    try {
      // Nothing is undone yet. The plan serves the wording and the size; the undo itself is given
      // only the batch and its file name.
      const plan = await previewImportUndo(batch.batch)
      const size = undoSize(plan)
      // When nothing can be taken back, it says what is kept and why there is no question to
      // answer.
      if (size === 0) {
        showAlert({ title: 'لا شيء يُتراجع عنه', message: keptWords(plan.kept) })
        return
      }
      // Goods are concerned if the import brought products or if the undo would revert rows of the
      // catalog. The warning is then added that quantities and costs of goods from before do not
      // come back.
      const hadGoods = batch.products > 0 || plan.revert.some(({ name }) => name === 'catalog')
      const message = [
        `يُتراجع عن ${counted(size, IMPORT_NOUNS.record)} مما أضافه هذا الاستيراد أو غيّره.`,
        hadGoods && 'أما كميات وتكاليف أصناف كانت عندك من قبله، فلا يعيدها التراجع.',
        keptWords(plan.kept),
      ]
      // The parts that do not apply are dropped before joining, so the message has no empty
      // paragraphs. Only the second button starts the undo.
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

  // While an undo runs the list is gone, so no second one can be started from it. The return
  // stands after the hooks, which must run in the same order on each render.
  if (progress) return <RunProgress title="جارٍ التراجع…" label="تقدّم التراجع" {...progress} />
  return (
    <>
      <NoticeRow notice={notice} onDismiss={() => setNotice(undefined)} />
      <BatchList onUndo={ask} />
    </>
  )
}

/** Both phones brought a move's list under one mark, so that it can only be taken back whole. */
function doubledWords(count: number, isOfMove: boolean): string {
  // An ordinary list that came in twice stands as two imports, and taking back one of them is
  // enough. A move has to be undone and imported once more.
  const cure = isOfMove ? 'تراجع عنه ثم استورد الملف مرة واحدة.' : 'تراجع عن أحد الاستيرادين.'
  return `مكتوب مرتين في دفاترك: ${counted(count, IMPORT_NOUNS.record)}، لأن هاتفًا آخر استورد القائمة نفسها. ${cure}`
}

function BatchList({ onUndo }: { onUndo: (batch: ImportBatch) => void }) {
  const batches = useImportBatches()
  const move = useSetting('migration')
  // Nothing is drawn while the imports are loading or when there are none.
  if (!batches?.length) return null
  // Taken back here, a move would leave its opening figures behind, and a repair its invoices in the trash.
  const ofMove = new Set([move?.batch, ...(move?.repairs ?? []).map(({ batch }) => batch)])
  // The move and its repairs open the page of the move; any other import goes to the question in
  // `ask`. Without a move the set holds only undefined, which matches no import.
  const undo = (batch: ImportBatch) =>
    ofMove.has(batch.batch) ? router.push('/settings/migrate') : onUndo(batch)
  return (
    <Panel title="ما استوردته من قبل" icon="history" count={batches.length}>
      {batches.map((batch) => {
        // Only the move itself gets the fixed title. A repair shows its file name like any other
        // import, or a plain word for "file" if none was kept.
        const title = batch.batch === move?.batch ? 'الانتقال من نظام قديم' : (batch.file ?? 'ملف')
        // isoDay is given the time in milliseconds, hence the parse, while clockOf reads the
        // stored text itself. The result is also part of the link's spoken label, which tells two
        // imports of the same file apart.
        const made = `${formatDay(isoDay(Date.parse(batch.at)))} ${clockOf(batch.at)}`
        return (
          <PanelRow
            key={batch.batch}
            title={title}
            subtitle={batchWords(batch)}
            subtitleLines={2}
            below={
              <>
                <Muted size={11.5}>{[made, batch.byName].filter(Boolean).join(' · ')}</Muted>
                {batch.doubled && <Caution>{doubledWords(batch.doubled, ofMove.has(batch.batch))}</Caution>}
              </>
            }
            trailing={
              <TextLink
                label="تراجع"
                tone="debt"
                accessibilityLabel={`تراجع عن ${title}، ${made}`}
                onPress={() => undo(batch)}
              />
            }
          />
        )
      })}
    </Panel>
  )
}
