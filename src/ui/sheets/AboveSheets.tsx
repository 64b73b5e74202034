/** A sheet is a window of its own and hides all that its page draws. A notice that must be seen moves into it. */
import { Fragment, type PropsWithChildren, type ReactNode, useId, useLayoutEffect, useState } from 'react'

import { createCell, useCell } from '@/store/base/cell'

/** Draws a notice in one sheet; `null` takes it away. */
type Host = (id: string, notice: ReactNode) => void

/** One for each open sheet, the topmost last. */
const hosts = createCell<readonly Host[]>([])

/** Draws a floating notice in the topmost open sheet, or in place while there is none. It starts afresh when it moves. */
export function AboveSheets({ children }: PropsWithChildren) {
  const id = useId()
  const host = useCell(hosts).at(-1)

  useLayoutEffect(() => {
    host?.(id, children)
    return () => host?.(id, null)
  }, [host, id, children])

  return host ? null : children
}

/** The place in a sheet where such notices appear. */
export function NoticeHost() {
  const [notices, setNotices] = useState<Readonly<Record<string, ReactNode>>>({})

  useLayoutEffect(() => {
    const host: Host = (id, notice) => setNotices((shown) => ({ ...shown, [id]: notice }))
    hosts.set([...hosts.get(), host])
    return () => hosts.set(hosts.get().filter((other) => other !== host))
  }, [])

  return Object.entries(notices).map(([id, notice]) => <Fragment key={id}>{notice}</Fragment>)
}
