/*
 * Edits one kitchen station, or makes a new one, in a sheet. The fields are copied into local
 * state when the sheet mounts, and nothing is written until the save button hands them over as a
 * whole station. Saving and deleting share one path, which closes the sheet after the work has
 * succeeded. The printer is held as the id of a device, so the switch for it speaks of this device
 * while the state may name another.
 */
import { useState } from 'react'

import { deleteStation, saveStation } from '@/books/food/stations'
import type { Category } from '@/core/expenses/category'
import { toggled } from '@/core/records/lists'
import { newId } from '@/core/records/record'
import type { KitchenStation } from '@/core/settings/areaSettings'
import { PAPER_LABEL, THERMAL_PAPERS } from '@/core/settings/papers'
import { showAlert } from '@/platform/device/alerts'
import { thisDevice } from '@/store/base/thisDevice'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { TickRow } from '@/ui/forms/TickRow'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Group } from '@/ui/settings/Group'
import { Stacked, Toggle } from '@/ui/settings/rows'
import { FormSheet } from '@/ui/sheets/FormSheet'

type StationSheetProps = {
  /** Absent for a new one. */
  station: KitchenStation | undefined
  /**
   * All of them, the edited one included.
   */
  stations: readonly KitchenStation[]
  categories: readonly Category[]
  onClose: () => void
}

const LONGEST_NAME = 30

const PAPERS = THERMAL_PAPERS.map((paper) => ({ value: paper, label: PAPER_LABEL[paper] }))

export function StationSheet({ station, stations, categories, onClose }: StationSheetProps) {
  // Made once and kept for the life of the sheet, so saving again after a failure writes the same
  // new station and not a second one.
  const [id] = useState(() => station?.id ?? newId())
  const [name, setName] = useState(station?.name ?? '')
  // A new station has no categories, and a Set made from undefined is empty.
  const [cooked, setCooked] = useState<ReadonlySet<string>>(() => new Set(station?.categoryIds))
  // An absent value means shown, so a new station starts on the screen.
  const [isShown, setShown] = useState(station?.screen !== false)
  const [device, setDevice] = useState(station?.printer?.device)
  // Kept even while printing is off, so turning the switch off and on again does not lose the
  // chosen width.
  const [paper, setPaper] = useState(station?.paper ?? '80mm')
  const saving = useSubmit()
  const isPrintedHere = device === thisDevice()

  // onClose comes after the awaited work. If that throws, the sheet stays open with all that was
  // typed.
  const write = (work: () => Promise<void>) =>
    saving.submit(async () => {
      await work()
      onClose()
    })
  // Defaults are stored as absent values: screen is written only as false, and the paper only
  // together with a printer. A shown station without printing therefore keeps just its id, name
  // and categories.
  const save = () =>
    write(() =>
      saveStation({
        id,
        name,
        categoryIds: [...cooked],
        screen: isShown ? undefined : false,
        printer: device ? { device } : undefined,
        paper: device ? paper : undefined,
      }),
    )

  // The print switch is on only if the device is this one. For a station printed elsewhere it
  // starts off, and saving without touching it keeps that device. Turning it on moves the printing
  // here; turning it off again leaves no printer at all, not the former one. Deleting is offered
  // only for a saved station that is not the last, because dishes need a station to go to.
  return (
    <FormSheet
      title={station ? 'تعديل القسم' : 'قسم جديد'}
      action="احفظ القسم"
      saving={saving}
      onSave={save}
      onClose={onClose}
    >
      <Field label="اسم القسم">
        <Input placeholder="مثلًا: الشواية" maxLength={LONGEST_NAME} value={name} onChangeText={setName} />
      </Field>
      <Cooked
        categories={categories}
        cooked={cooked}
        others={stations.filter((other) => other.id !== id)}
        onToggle={(categoryId) => setCooked((before) => toggled(before, categoryId))}
      />
      <Group>
        <Toggle
          label="على شاشة المطبخ"
          hint="أوقفه لقسم لا يقرأ الشاشة، مثل المشروبات."
          value={isShown}
          onChange={setShown}
        />
        <Toggle
          divided
          label="اطبع طلباته على هذا الجهاز"
          hint={device && !isPrintedHere ? 'تُطبع الآن على جهاز آخر.' : 'ورقة لكل طلب يصل إلى القسم.'}
          value={isPrintedHere}
          onChange={(on) => setDevice(on ? thisDevice() : undefined)}
        />
        {device && (
          <Stacked divided label="الورق">
            <Segmented options={PAPERS} value={paper} onChange={setPaper} />
          </Stacked>
        )}
      </Group>
      {station && stations.length > 1 && (
        <Button
          variant="danger"
          disabled={saving.isBusy}
          onPress={() => askToDelete(station, () => write(() => deleteStation(station.id)))}
        >
          احذف القسم
        </Button>
      )}
    </FormSheet>
  )
}

type CookedProps = {
  categories: readonly Category[]
  cooked: ReadonlySet<string>
  others: readonly KitchenStation[]
  onToggle: (categoryId: string) => void
}

/** A category that another station cooks moves here. */
function Cooked({ categories, cooked, others, onToggle }: CookedProps) {
  // Without categories the field would be a label over an empty group.
  if (categories.length === 0) return null
  return (
    <Field label="يحضّر هذه التصنيفات">
      <Group>
        {categories.map(({ id, name }, place) => {
          // The edited station is not among the others, so this finds who else cooks the category.
          // The hint tells where it is now, and goes once the category is ticked here.
          const other = others.find(({ categoryIds }) => categoryIds?.includes(id))
          return (
            <TickRow
              key={id}
              divided={place > 0}
              label={name}
              detail={other && !cooked.has(id) ? `الآن في «${other.name}»` : undefined}
              checked={cooked.has(id)}
              onPress={() => onToggle(id)}
            />
          )
        })}
      </Group>
    </Field>
  )
}

/**
 * Only the destructive button calls remove; backing out leaves the station as it is. The name is
 * the saved one, not what has been typed in the sheet since.
 */
function askToDelete({ name }: KitchenStation, remove: () => void): void {
  showAlert({
    title: `حذف «${name}»؟`,
    message: 'تذهب أطباقه إلى أقسام تصنيفاتها.',
    buttons: [
      { text: 'تراجع', style: 'cancel' },
      { text: 'احذفه', style: 'destructive', onPress: remove },
    ],
  })
}
