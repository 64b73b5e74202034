/** A form that was never saved: kept on the device as it is written, and there again after a reload or a killed app. */
import { useCallback, useEffect, useRef, useState } from 'react'

import { isoDay } from '@/core/values/days'
import { reloadedPath } from '@/platform/device/tabs'
import { storedRow } from '@/store/state/snapshot'
import {
  type Draft,
  type DraftKeeping,
  type DraftKind,
  dropDraft,
  findDrafts,
  keepDraft,
} from '@/store/writes/drafts'
import { useHeldForm } from './heldForm'
import { hasUnsavedWork, type InvoiceForm, isWholeForm, movedToToday } from './invoiceForm'

const KIND: DraftKind = { name: 'invoice', shape: 1 }

/** Gives the function that drops the draft, once the form was saved or thrown away. */
export function useDraftKeeping(opening: InvoiceForm): () => void {
  const held = useHeldForm()
  const keeping = useRef<DraftKeeping>(undefined)
  useEffect(() => {
    const { get, subscribe } = held
    const typed = () => (hasUnsavedWork(get(), opening) ? get() : undefined)
    const kept = keepDraft(KIND, get().id, { get: typed, subscribe })
    keeping.current = kept
    return kept.stop
  }, [held, opening])
  return useCallback(() => keeping.current?.drop(), [])
}

/** For a saved document its own draft, for a new one the last that never became a document. */
async function draftFor({ id, saved }: InvoiceForm): Promise<Draft<InvoiceForm> | undefined> {
  const found = await findDrafts<InvoiceForm>(KIND)
  const drafts = found.filter(({ form }) => isWholeForm(form))
  return drafts.find((draft) =>
    saved ? draft.id === id : !draft.form.saved && !storedRow('invoices', draft.id),
  )
}

const takenUp = ({ at, form }: Draft<InvoiceForm>) => movedToToday(form, isoDay(at), isoDay())

const isSameKind = (a: InvoiceForm, b: InvoiceForm) => a.type === b.type && a.salesOrder === b.salesOrder

/** The first editor of a run that began on this very page was reloaded. */
let isFirst = true

/**
 * What was left unsaved is offered, and taken up when the user asks for it. Only after a reload he finds his form at
 * once as he left it.
 */
export function useDraftOffer(opening: InvoiceForm | null | undefined) {
  const [isReloaded] = useState(() => isFirst && reloadedPath() === '/new')
  const [draft, setDraft] = useState<Draft<InvoiceForm>>()
  const [resumed, setResumed] = useState<InvoiceForm>()
  const [isLooking, setLooking] = useState(isReloaded)

  useEffect(() => {
    if (!opening) return
    isFirst = false
    let isOpen = true
    draftFor(opening).then((found) => {
      if (!isOpen) return
      if (isReloaded && found && isSameKind(found.form, opening)) setResumed(takenUp(found))
      else setDraft(found)
      setLooking(false)
    })
    return () => {
      isOpen = false
    }
  }, [opening, isReloaded])

  const resume = () => {
    setResumed(draft && takenUp(draft))
    setDraft(undefined)
  }
  const drop = () => {
    if (draft) dropDraft(KIND, draft.id)
    setDraft(undefined)
  }
  return { isLooking, resumed, draft, resume, drop }
}
