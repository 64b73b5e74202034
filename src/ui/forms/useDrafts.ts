/** A form that was never saved: kept on the device as it is written, and there again after a reload or a killed app. */
import { useCallback, useEffect, useRef, useState } from 'react'

import type { RecordId } from '@/core/records/record'
import { type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { reloadedPath } from '@/platform/device/tabs'
import { type Cell, createCell } from '@/store/base/cell'
import { storedRow, subscribeData, whenData } from '@/store/state/snapshot'
import {
  type Draft,
  type DraftKeeping,
  type DraftKind,
  dropDraft,
  findDrafts,
  keepDraft,
} from '@/store/writes/drafts'
import { useNewDay } from './useNewDay'

type AnyForm = { readonly id: RecordId; readonly saved?: unknown }

/** What an editor tells of its form. */
export type DraftedForm<Form extends AnyForm> = {
  readonly kind: DraftKind
  /** The editor's page. */
  readonly path: string
  readonly hasUnsavedWork: (form: Form, opening: Form) => boolean
  /** Where a new form becomes a document. */
  readonly collection: 'invoices' | 'purchases' | 'workOrders'
  readonly isWhole: (form: Form) => boolean
  /** Whether a reloaded page that opens with the one may show the other. */
  readonly isSameKind: (form: Form, opening: Form) => boolean
  readonly movedToToday: (form: Form, writtenOn: IsoDay, today: IsoDay) => Form
  /** Its goods as they were typed, where they are counted in another unit since. */
  readonly recounted?: (form: Form, writtenAt?: IsoTime) => Form
}

/**
 * Gives the function that drops the draft, once the form was saved or thrown away. `hasNewFiles`: something was attached
 * to what the form has yet to make, which counts as written.
 */
export function useDraftKeeping<Form extends AnyForm>(
  { kind, hasUnsavedWork, movedToToday, recounted }: DraftedForm<Form>,
  held: Cell<Form>,
  opening: Form,
  hasNewFiles = false,
): () => void {
  const keeping = useRef<DraftKeeping>(undefined)
  const [files] = useState(() => createCell(hasNewFiles))
  useEffect(() => files.set(hasNewFiles), [files, hasNewFiles])
  useEffect(() => {
    const { get } = held
    const typed = () => (files.get() || hasUnsavedWork(get(), opening) ? get() : undefined)
    const subscribe = (listener: () => void) => {
      // Another page may have begun it.
      if (typed()) listener()
      const ends = [held.subscribe(listener), files.subscribe(listener)]
      return () => {
        for (const end of ends) end()
      }
    }
    const kept = keepDraft(kind, get().id, { get: typed, subscribe })
    keeping.current = kept
    return kept.stop
  }, [kind, hasUnsavedWork, held, opening, files])
  useNewDay((before, today) => {
    const form = held.get()
    if (!form.saved) held.set(movedToToday(form, before, today))
  })
  // Another tab or phone may begin to count its goods in another unit while it is open.
  useEffect(
    () =>
      subscribeData(() => {
        const form = held.get()
        const now = recounted?.(form) ?? form
        if (now !== form) held.set(now)
      }),
    [held, recounted],
  )
  return useCallback(() => keeping.current?.drop(), [])
}

/**
 * For a saved document its own draft, for a new one the last that never became a document. Only the books can tell,
 * and those of many years take a moment to load.
 */
async function draftFor<Form extends AnyForm>(
  { kind, collection, isWhole }: DraftedForm<Form>,
  { id, saved }: Form,
  mayWait: boolean,
): Promise<Draft<Form> | undefined> {
  const found = await findDrafts<Form>(kind)
  const drafts = found.filter(({ form }) => isWhole(form))
  if (saved) return drafts.find((draft) => draft.id === id)

  const unsaved = drafts.filter(({ form }) => !form.saved)
  if (unsaved.length > 0 && mayWait) await whenData((books) => Boolean(books[collection] && books.stockMoves))
  return unsaved.find((draft) => !storedRow(collection, draft.id))
}

function takenUp<Form extends AnyForm>(
  { movedToToday, recounted = (form) => form }: DraftedForm<Form>,
  { at, form }: Draft<Form>,
): Form {
  return recounted(movedToToday(form, isoDay(at), isoDay()), isoTime(at))
}

/** The first editor of a run that began on this very page was reloaded. */
let isFirst = true

/**
 * What was left unsaved is offered, and taken up when the user asks for it. Only after a reload he finds his form at
 * once as he left it.
 */
export function useDraftOffer<Form extends AnyForm>(
  drafted: DraftedForm<Form>,
  opening: Form | null | undefined,
) {
  const [isReloaded] = useState(() => isFirst && reloadedPath() === drafted.path)
  const [draft, setDraft] = useState<Draft<Form>>()
  const [resumed, setResumed] = useState<Form>()
  const [isLooking, setLooking] = useState(isReloaded)

  useEffect(() => {
    if (!opening) return
    isFirst = false
    let isOpen = true
    draftFor(drafted, opening, !isReloaded).then((found) => {
      if (!isOpen) return
      if (isReloaded && found && drafted.isSameKind(found.form, opening)) {
        setResumed(takenUp(drafted, found))
      } else setDraft(found)
      setLooking(false)
    })
    return () => {
      isOpen = false
    }
  }, [drafted, opening, isReloaded])

  const resume = () => {
    setResumed(draft && takenUp(drafted, draft))
    setDraft(undefined)
  }
  const drop = () => {
    if (draft) dropDraft(drafted.kind, draft.id)
    setDraft(undefined)
  }
  return { isLooking, resumed, draft, resume, drop }
}
