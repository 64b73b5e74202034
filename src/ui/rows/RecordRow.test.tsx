/*
 * Drives two rows that share one selection, together with the selection bar and the menu host,
 * through the roles and labels that a screen reader would meet. The long press reaches the sheet
 * only because `RowMenuHost` is mounted beside the rows.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'

import { Text } from '@/ui/text/Text'
import { RowMenuHost } from './menu'
import { RecordRow } from './RecordRow'
import { callAction, deleteAction, editAction } from './rowActions'
import { SelectionBar } from './SelectionBar'
import { useSelection } from './useSelection'

beforeEach(() => jest.useFakeTimers())

const NAMES = ['سالم', 'هدى']

function Customers({ onOpen }: { onOpen: (name: string) => void }) {
  const selection = useSelection()
  // Delete is put first, so that finding it last shows that the row reorders its choices. The
  // phone `+` has no digit and adds nothing, which leaves a single call.
  const menu = [deleteAction(() => {}), ...callAction('091 234'), ...callAction('+'), editAction(() => {})]
  return (
    <>
      {NAMES.map((name) => (
        <RecordRow
          key={name}
          id={name}
          selectId={name}
          selection={selection}
          record={{ menu }}
          accessibilityLabel={name}
          onPress={() => onOpen(name)}
        >
          <Text>{name}</Text>
        </RecordRow>
      ))}
      <SelectionBar selection={selection} shown={NAMES} actions={[]} />
      <RowMenuHost />
    </>
  )
}

it('offers selecting first and deleting last, and no call to a phone without digits', () => {
  render(<Customers onOpen={() => {}} />)
  const { accessibilityActions } = screen.getByRole('button', { name: 'سالم' }).props
  expect(accessibilityActions.map(({ name }: { name: string }) => name)).toEqual([
    'select',
    'call',
    'edit',
    'delete',
  ])
})

it('ticks instead of opening once a selection has begun, until the last tick is taken back', () => {
  const onOpen = jest.fn()
  render(<Customers onOpen={onOpen} />)

  fireEvent(screen.getByRole('button', { name: 'سالم' }), 'longPress')
  fireEvent.press(screen.getByRole('button', { name: 'تحديد' }))
  fireEvent.press(screen.getByRole('checkbox', { name: 'هدى', checked: false }))
  expect(screen.getByText('2 محدد')).toBeOnTheScreen()

  // Each press takes one tick back. After the second, the selection is over and the rows are
  // buttons again, which the query for a button below relies on.
  for (const name of NAMES) fireEvent.press(screen.getByRole('checkbox', { name, checked: true }))
  expect(onOpen).not.toHaveBeenCalled()

  fireEvent.press(screen.getByRole('button', { name: 'هدى' }))
  expect(onOpen).toHaveBeenCalledWith('هدى')
})
