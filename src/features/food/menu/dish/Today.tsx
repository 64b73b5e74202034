/*
 * Two switches for whether the till offers a dish: sold out for the current day, or hidden until
 * it is switched back. Neither keeps a state of its own, so both show what is stored, and a
 * refused write leaves the switch as it was and raises an alert.
 */
import { saveMenuRow, setSoldOut } from '@/books/food/menu'
import { isSoldOut } from '@/core/catalogue/menu'
import { writeMenu } from '@/features/food/menu/writeMenu'
import { useCurrentDay } from '@/store/views/currentDay'
import { alertRefusal } from '@/ui/notices/refusals'
import { Group, Section } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import type { DishProps } from './DishPage'

/** Whether the till offers the dish. */
export function Today({ dish: { id }, entry, mayChange }: DishProps) {
  // Reading and writing the sold-out mark use this same day, so they can't disagree about which
  // day is meant.
  const today = useCurrentDay()
  const save = (write: () => Promise<void>) => writeMenu(write).catch((error) => alertRefusal(error))
  return (
    <>
      <Section>اليوم</Section>
      <Group>
        <Toggle
          label="نفد اليوم"
          hint="يظهر باهتًا في نقطة البيع، ويعود تلقائيًا بعد منتصف الليل."
          value={isSoldOut(entry, today)}
          disabled={!mayChange}
          onChange={(on) => save(() => setSoldOut(id, on, today))}
        />
        <Toggle
          divided
          label="مخفي من المنيو"
          hint="لا يظهر في نقطة البيع حتى تعيده."
          value={Boolean(entry?.hidden)}
          disabled={!mayChange}
          onChange={(hidden) => save(() => saveMenuRow(id, { hidden }))}
        />
      </Group>
    </>
  )
}
