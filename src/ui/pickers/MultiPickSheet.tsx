import { useState } from 'react'

import { toggled } from '@/core/records/lists'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TickRow } from '@/ui/forms/TickRow'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Group } from '@/ui/settings/Group'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'
import type { PickerOption } from './OptionSheet'

type MultiPickSheetProps = {
  title: string
  hint?: string
  options: readonly PickerOption[]
  initial: readonly string[]
  /** Said in place of the list when there is nothing to pick. */
  empty: string
  /** Gets what is ticked and still among the options, in the order of the ticks. */
  onSave: (values: string[]) => Promise<unknown>
  onClose: () => void
}

/** A list to tick any number of things in. It closes when they are saved. */
export function MultiPickSheet({
  title,
  hint,
  options,
  initial,
  empty,
  onSave,
  onClose,
}: MultiPickSheetProps) {
  const [picked, setPicked] = useState<ReadonlySet<string>>(() => new Set(initial))
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر الحفظ. تأكد من الاتصال ثم حاول مجددًا.'),
  )

  const toggle = (value: string) => setPicked((before) => toggled(before, value))

  const save = async () => {
    const offered = new Set(options.map(({ value }) => value))
    await onSave([...picked].filter((value) => offered.has(value)))
    onClose()
  }

  return (
    <EditSheet title={title} busy={isBusy} onClose={onClose}>
      {hint ? <Muted>{hint}</Muted> : null}
      {options.length === 0 ? (
        <Muted size={14} align="center">
          {empty}
        </Muted>
      ) : (
        <Group>
          {options.map(({ value, label, detail }, index) => (
            <TickRow
              key={value}
              label={label}
              detail={detail}
              checked={picked.has(value)}
              divided={index > 0}
              onPress={() => toggle(value)}
            />
          ))}
        </Group>
      )}
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={options.length === 0} onPress={() => submit(save)}>
        احفظ
      </Button>
    </EditSheet>
  )
}
