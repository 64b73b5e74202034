import { createContext, type PropsWithChildren, use, useState } from 'react'

import type { FlowScopeRecord } from './entries'

const ScopeContext = createContext<FlowScopeRecord | undefined>(undefined)

/** The fields inside it are walked on their own. Pages and sheets open one by themselves. */
export function FlowScope({ children }: PropsWithChildren) {
  const parent = useFlowScope()
  const [scope] = useState<FlowScopeRecord>({ away: false, parent })
  return <ScopeContext value={scope}>{children}</ScopeContext>
}

export function useFlowScope(): FlowScopeRecord | undefined {
  return use(ScopeContext)
}
