/** Whether anything was typed into the fields of a form, which then need not keep count of it itself. */
import { createContext, use, useEffect, useEffectEvent, useState } from 'react'

/** Of each field, whether it holds something else than before the user touched it. */
type ChangedFields = Set<() => boolean>

export const TypedText = createContext<ChangedFields | undefined>(undefined)

/** For the form: its fields, for `TypedText`, and whether what was typed into those on screen still stands. */
export function useTypedText() {
  const [fields] = useState<ChangedFields>(() => new Set())
  return { fields, hasTypedText: () => [...fields].some((isChanged) => isChanged()) }
}

/** For the field. */
export function useTypedField(isChanged: () => boolean): void {
  const fields = use(TypedText)
  const isChangedNow = useEffectEvent(isChanged)
  useEffect(() => {
    if (!fields) return
    const answer = () => isChangedNow()
    fields.add(answer)
    return () => {
      fields.delete(answer)
    }
  }, [fields])
}

/** For a tick that is saved with its form. */
export function useTypedTick(isTicked: boolean): void {
  const [wasTicked] = useState(isTicked)
  useTypedField(() => isTicked !== wasTicked)
}
