import { useEffect, useState } from 'react'

import { type DocumentUsage, documentUsage } from '@/books/attachments/documentService'
import { useDemo } from '@/store/demo/demoMode'

/** Absent until it is known. Asked again whenever another file is stored. */
export function useUsage(readyCount: number): DocumentUsage | 'offline' | undefined {
  const [usage, setUsage] = useState<DocumentUsage | 'offline'>()
  const isDemo = useDemo()
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of the two makes the last answer outdated
  useEffect(() => {
    let isCurrent = true
    documentUsage().then(
      (answer) => isCurrent && setUsage(answer),
      () => isCurrent && setUsage('offline'),
    )
    return () => {
      isCurrent = false
    }
  }, [readyCount, isDemo])
  return usage
}
