import { useDeferredValue, useMemo, useState } from 'react'

import { useAllDocuments, useDocumentWords } from '@/store/views/attachments'
import { useCurrentDay } from '@/store/views/currentDay'
import { filteredDocuments, type LibraryQuestion } from './libraryFilters'

const EVERYTHING: LibraryQuestion = { text: '', kind: 'all', date: 'all' }

/** All documents, those that the filters leave, and what was asked. */
export function useLibrary() {
  const [question, setQuestion] = useState(EVERYTHING)
  const documents = useAllDocuments()
  const words = useDocumentWords()
  const today = useCurrentDay()
  // Typing stays quick, however many there are to look through.
  const asked = useDeferredValue(question)
  const shown = useMemo(
    () => filteredDocuments(documents, asked, words, today),
    [documents, asked, words, today],
  )
  const ask = (change: Partial<LibraryQuestion>) => setQuestion((before) => ({ ...before, ...change }))
  return { documents, shown, question, ask }
}
