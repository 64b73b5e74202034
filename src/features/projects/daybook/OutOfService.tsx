/** The workers or the machines that are offered for no new day, and may come back. */
import { type ComponentProps, useState } from 'react'

import type { RecordId } from '@/core/records/record'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * The least that a row must have. The components are generic over it, so `priceOf` and `onReturn`
 * still receive the caller's full worker or machine.
 */
type Stopped = { readonly id: RecordId; readonly name: string }

type OutOfServiceProps<Row> = Pick<ComponentProps<typeof Panel>, 'title' | 'icon'> & {
  rows: readonly Row[]
  priceOf: (row: Row) => string
  /** What the button says that brings one back. */
  action: string
  /**
   * Must return a promise, since a refusal is caught from it and shown as an alert.
   */
  onReturn: (row: Row) => Promise<unknown>
  onEdit: (id: RecordId) => void
}

/**
 * The rest, gathered in `row`, is what each line needs: its price, the button's text and the two
 * callbacks. They are passed on untouched.
 */
export function OutOfService<Row extends Stopped>({ title, icon, rows, ...row }: OutOfServiceProps<Row>) {
  // Starts folded, with only the count on show. It stands above the early return because hooks may
  // not be skipped, so the panel also remembers that it was open if its rows run out and come back
  // while it stays mounted.
  const [isOpen, setOpen] = useState(false)
  if (rows.length === 0) return null
  return (
    <Panel
      title={title}
      icon={icon}
      tone="neutral"
      count={rows.length}
      action={{ kind: 'here', label: isOpen ? 'إخفاء' : 'عرض', onPress: () => setOpen(!isOpen) }}
    >
      {isOpen && rows.map((stopped) => <StoppedRow key={stopped.id} stopped={stopped} {...row} />)}
    </Panel>
  )
}

type StoppedRowProps<Row> = Pick<OutOfServiceProps<Row>, 'priceOf' | 'action' | 'onReturn' | 'onEdit'> & {
  stopped: Row
}

/**
 * A component of its own so that each line has its own busy state: bringing one back does not mark
 * the buttons of the others as busy.
 */
function StoppedRow<Row extends Stopped>(props: StoppedRowProps<Row>) {
  const { stopped, priceOf, action, onReturn, onEdit } = props
  const { c } = useTheme()
  // The refusal is caught inside the task given to `run`, so `run` sees a task that ended normally
  // and the user sees the alert.
  const { isBusy, run } = useOneAtATime()
  return (
    <PanelRow
      title={stopped.name}
      subtitle={priceOf(stopped)}
      trailing={
        <>
          <Button
            variant="soft"
            busy={isBusy}
            onPress={() => run(() => onReturn(stopped).catch((error) => alertRefusal(error)))}
          >
            {action}
          </Button>
          <IconButton label={`عدّل ${stopped.name}`} onPress={() => onEdit(stopped.id)}>
            <FlatIcon name="pen-new-square" size={18} color={c.inkSoft} />
          </IconButton>
        </>
      }
    />
  )
}
