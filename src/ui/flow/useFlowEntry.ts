import { use, useLayoutEffect, useState } from 'react'

import { ScrollContext } from '@/ui/keyboard/ScrollContext'
import { type FlowEntry, registerEntry } from './entries'
import { useFlowScope } from './FlowScope'

/** Enters a component into the walk of its scope. The entry keeps its identity and answers from the last draw. */
export function useFlowEntry(members: Omit<FlowEntry, 'scope' | 'scroll'>, takesPart = true): FlowEntry {
  const scope = useFlowScope()
  const scroll = use(ScrollContext)
  const [entry] = useState({ ...members, scope, scroll })

  useLayoutEffect(() => {
    Object.assign(entry, members, { scope, scroll })
  })
  useLayoutEffect(() => (takesPart && scope ? registerEntry(entry) : undefined), [entry, takesPart, scope])

  return entry
}
