/** What the office can do with a custody. It closes only when neither side owes the other anything. */
import { router } from 'expo-router'
import { useState } from 'react'

import { closeCustody, deleteCustody, reopenCustody } from '@/books/projects/custody/custodies'
import type { CustodyFigures, StaffCustody } from '@/core/projects/site/custody'
import { custodyCloseProblem } from '@/core/projects/site/custodyChecks'
import { showAlert } from '@/platform/device/alerts'
import { useSetting } from '@/store/views/settings'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { alertRefusal } from '@/ui/notices/refusals'
import { confirmDelete } from '@/ui/rows/rowActions'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { CUSTODY_ACTS, type CustodyAct } from './useCustodyActions'

type CustodyStepsProps = {
  custody: StaffCustody
  figures: CustodyFigures
  /** Opens the form of a step. */
  onStart: (act: CustodyAct) => void
}

/**
 * Offers different steps by `closedAt`: an open custody can be fed, spent from, returned from and
 * edited, a closed one only reopened or edited. Feed, spend, return and edit are handed to the
 * page through `onStart`; closing, reopening and deleting are done from here.
 */
export function CustodySteps({ custody, figures: { balance, lines }, onStart }: CustodyStepsProps) {
  const decimals = useSetting('decimals')
  // Set at the first attempt to close and never reset. From then on the note follows `problem` at
  // each render, so it goes away by itself once the balance no longer stands in the way.
  const [isClosing, setClosing] = useState(false)
  const { id, holderName, closedAt } = custody
  const problem = custodyCloseProblem(balance, decimals)

  // With a problem the tap only brings up the note and no question is asked. Otherwise the custody
  // is closed after the user confirms, and a refusal is shown as an alert.
  const close = () => {
    setClosing(true)
    if (problem) return
    showAlert({
      title: `إقفال عهدة ${holderName}؟`,
      message: 'رصيدها صفر. تبقى حركاتها وكشفها، ولا تُغذّى ولا يُصرف منها حتى تُفتح من جديد.',
      buttons: [
        { text: 'رجوع', style: 'cancel' },
        { text: 'أقفل العهدة', onPress: () => closeCustody(id).catch((error) => alertRefusal(error)) },
      ],
    })
  }
  // The question says that no move ever passed through the custody, which holds because deletion
  // is offered only while `lines` is empty. Keep the two together.
  const remove = () =>
    confirmDelete(
      `حذف عهدة ${holderName}؟`,
      'لم تمرّ بها أي حركة، فلا يتغيّر حساب.',
      () => deleteCustody(id),
      () => router.replace('/staff-custody'),
    )
  const step = (key: CustodyAct): PageAction => {
    const { short: label, icon } = CUSTODY_ACTS[key]
    return { key, label, icon, onPress: () => onStart(key) }
  }
  const reopening: PageAction = {
    key: 'reopen',
    label: 'إعادة فتح',
    icon: 'refresh-circle',
    // Reopening asks nothing first; a refusal is shown as an alert.
    onPress: () => reopenCustody(id).catch((error) => alertRefusal(error)),
  }
  const closing: MenuChoice = {
    key: 'close',
    label: 'إقفال العهدة',
    icon: 'lock-keyhole',
    onPress: close,
  }
  const deletion: MenuChoice = {
    key: 'delete',
    label: 'حذف العهدة',
    icon: 'trash-bin-trash',
    danger: true,
    onPress: remove,
  }

  // The menu depends on two things. An open custody without moves gets both closing and deletion,
  // an open one with moves only closing, a closed one without moves only deletion, and a closed
  // one with moves neither.
  return (
    <>
      <RefusalNote text={isClosing && !closedAt ? problem : null} />
      <ProjectActions
        primary={closedAt ? undefined : { label: CUSTODY_ACTS.feed.label, onPress: () => onStart('feed') }}
        tiles={closedAt ? [reopening, step('edit')] : [step('spend'), step('return'), step('edit')]}
        more={[...(closedAt ? [] : [closing]), ...(lines.length === 0 ? [deletion] : [])]}
      />
    </>
  )
}
