/** Counting what is really on the shelves. The books stay hidden until it is done, so that they lead nobody's count. */
import { router } from 'expo-router'
import { useState } from 'react'

import { useSelected } from '@/store/base/cell'
import { sayOnLeaving } from '@/ui/notices/PartingWord'
import { EmptyState } from '@/ui/page/EmptyState'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { CountList } from './CountList'
import type { Counts } from './counts'
import { Differences } from './Differences'
import { useCounts } from './useCounts'
import { useShelves } from './useShelves'

/**
 * Asks for entries, not for countable figures: a lone point is an entry too, and so already counts
 * as something that leaving would lose.
 */
const hasCounts = (counts: Counts) => counts.size > 0

/**
 * Switches between counting and comparing. The search text and the counts are held here, above
 * both steps, so going back to the list finds them as they were. The list gets the cell itself,
 * the comparison the value read on this draw.
 */
export function Stocktake() {
  const tracked = useShelves()
  const { counts, forget } = useCounts()
  const [query, setQuery] = useState('')
  const [isComparing, setComparing] = useState(false)
  const leave = useLeaveQuestion(useSelected(counts, hasCounts), forget)

  // Stands after the hooks, whose order must not change. Products that are not there yet give
  // undefined, not 0, and so do not pass for a shop without tracked stock.
  if (tracked?.length === 0) return <NothingToCount />
  return (
    <Screen>
      <PageHeader
        back
        title="الجرد"
        subtitle={isComparing ? 'الفرق بين الرفّ والدفتر' : 'عُدّ ما على الرفّ، ولا يظهر الدفتر قبل ذلك'}
      />
      {isComparing ? (
        <Differences
          tracked={tracked}
          counts={counts.get()}
          onBack={() => setComparing(false)}
          onSaved={() => {
            // Reached only after a successful save, so a refused one keeps the counts. The word is
            // left before the page is.
            forget()
            sayOnLeaving('حُفظ الجرد')
            leave(goBack)
          }}
        />
      ) : (
        <CountList
          tracked={tracked}
          counts={counts}
          query={query}
          onQuery={setQuery}
          onCompare={() => setComparing(true)}
        />
      )}
    </Screen>
  )
}

function NothingToCount() {
  return (
    <Screen>
      <PageHeader back title="الجرد" />
      <EmptyState
        icon="cube"
        title="لا أصناف يُتابَع مخزونها"
        body="شغّل متابعة المخزون على الأصناف التي لها رفّ، ثم عُد لجردها."
        action="الأصناف"
        onAction={() => router.push('/products')}
      />
    </Screen>
  )
}
