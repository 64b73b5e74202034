/**
 * What was typed on a form and not saved is kept on the device. After a reload on the same day the form has it again at
 * once; after a killed app or a sign-out from another tab, the form asks about it when it is opened next.
 */
import { useEffect, useEffectEvent, useMemo, useState } from 'react'

import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { showAlert } from '@/platform/device/alerts'
import { isReloadedPage } from '@/platform/device/tabs'
import { createCell, type Source } from '@/store/base/cell'
import { isAlike } from '@/store/views/likeness'
import {
  type Draft,
  type DraftKeeping,
  type DraftKind,
  dropDraft,
  findDrafts,
  keepDraft,
} from '@/store/writes/drafts'

const KIND: DraftKind = { name: 'form', shape: 1 }

type Kept = {
  readonly place: string
  readonly typed: object
  /** The fields that were emptied, of which stored text keeps nothing. */
  readonly emptied?: readonly string[]
}

/** Files that were attached to the record that a form has yet to make. They count as typed. */
export type NewFiles = {
  readonly hasNewFiles: boolean
  /** Called for the record of a draft that the user does not want any more. */
  readonly discard: (id?: RecordId) => void
}

/** Deeper than the lists in any form. */
const FORM_DEPTH = 6

/**
 * For a form whose fields are replaced as they are typed. `place` names the form and whatever record it is about.
 * Only the fields that differ from the `opening` ones come back, onto the record as it stands by then.
 * Gives the id for a record that the form makes: it comes back with what was typed, so saving that twice makes one.
 */
export function useKeptForm<Form extends object>(
  place: string | undefined,
  form: Form,
  opening: Form,
  change: (fields: Partial<Form>) => void,
  { hasNewFiles, discard }: Partial<NewFiles> = {},
): RecordId {
  const typed = useMemo(() => typedFields(form, opening, hasNewFiles), [form, opening, hasNewFiles])
  return useKeptTyping(place, typed, change, ({ id }: { id?: RecordId }) => discard?.(id))
}

/** Those that differ from the `opening` ones. Nothing where none does. */
export function typedFields<Form extends object>(
  form: Form,
  opening: Form,
  hasNewFiles = false,
): Partial<Form> | undefined {
  const before = new Map<string, unknown>(Object.entries(opening))
  // Some forms hold the id of what they make themselves. Nobody typed it.
  const typed = Object.entries(form).filter(
    ([name, value]) => name !== 'id' && !isAlike(value, before.get(name), FORM_DEPTH),
  )
  if (typed.length === 0 && !hasNewFiles) return undefined
  const id = 'id' in form ? { id: form.id } : {}
  return { ...id, ...Object.fromEntries(typed) } as Partial<Form>
}

/** For a form that is kept whole. A day that nobody chose is left out: it is the one on which he goes on. */
export function withoutOpeningDay<Form extends { readonly date: IsoDay }>(
  form: Form,
  opening: Form,
): Partial<Form> {
  const { date, ...others } = form
  return date === opening.date ? (others as Partial<Form>) : form
}

/** `typed` is absent while nothing is worth keeping, and without a `place` nothing ever is. */
export function useKeptTyping<Typed extends object>(
  place: string | undefined,
  typed: Typed | undefined,
  restore: (typed: Typed) => void,
  onDrop?: (typed: Typed) => void,
): RecordId {
  const [latest] = useState(() => createCell(typed))
  useEffect(() => latest.set(typed), [latest, typed])
  return useKeptSource(place, latest, restore, onDrop)
}

/** For a form that lives in a cell. The source must stay the same one. */
export function useKeptSource<Typed extends object>(
  place: string | undefined,
  source: Source<Typed | undefined>,
  restore: (typed: Typed) => void,
  onDrop?: (typed: Typed) => void,
): RecordId {
  const [id, setId] = useState(newId)
  const ownId = useEffectEvent(() => id)
  const takeUp = useEffectEvent((left: Draft<Kept>) => {
    setId(left.id)
    const { typed, emptied = [] } = left.form
    restore({
      ...source.get(),
      ...Object.fromEntries(emptied.map((name) => [name, undefined])),
      ...typed,
    } as Typed)
  })
  const tellDropped = useEffectEvent((typed: object) => onDrop?.(typed as Typed))

  useEffect(() => {
    if (!place) return
    const isReloaded = isReloadedPage()
    let keeping: DraftKeeping | undefined
    let isOpen = true

    const keepAs = (draft: RecordId) => {
      const get = (): Kept | undefined => {
        const typed = source.get()
        if (!typed) return undefined
        const emptied = Object.entries(typed).flatMap(([name, value]) => (value === undefined ? name : []))
        return { place, typed, emptied }
      }
      const subscribe = (listener: () => void) => {
        // He may have begun to type before the device had answered.
        if (source.get()) listener()
        return source.subscribe(listener)
      }
      if (isOpen) keeping = keepDraft(KIND, draft, { get, subscribe })
    }
    const resume = (left: Draft<Kept>) => {
      if (!isOpen) return
      takeUp(left)
      keepAs(left.id)
    }
    const drop = (left: Draft<Kept>) => {
      dropDraft(KIND, left.id)
      tellDropped(left.form.typed)
      keepAs(ownId())
    }

    findDrafts<Kept>(KIND).then((drafts) => {
      const left = drafts.find(({ form }) => form.place === place)
      if (!isOpen || !left) keepAs(ownId())
      // A browser loads a page anew also when its user comes back days later, with other things in mind.
      else if (isReloaded && isoDay(left.at) === isoDay()) resume(left)
      else
        askAbout(
          () => resume(left),
          () => drop(left),
          () => keepAs(ownId()),
        )
    })
    return () => {
      isOpen = false
      keeping?.close()
    }
  }, [place, source])
  return id
}

function askAbout(onResume: () => void, onDrop: () => void, onDismiss: () => void): void {
  showAlert({
    title: 'بقي دون حفظ',
    message: 'كتبت هنا من قبل ولم تحفظ.',
    buttons: [
      { text: 'أكمل الكتابة', onPress: onResume },
      { text: 'احذفه', style: 'destructive', onPress: onDrop },
    ],
    onDismiss,
  })
}
