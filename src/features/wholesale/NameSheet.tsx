/*
 * Shows a sheet with a single field for changing a name. The outer component keeps what belongs to
 * the sheet and passes the rest to the fields, which hold the typed text.
 */
import { useState } from 'react'

import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'

type NameFieldsProps = {
  /** Of the sheet and its field. */
  title: string
  name: string
  maxLength: number
  onSave: (name: string) => Promise<unknown>
  onClose: () => void
}

/** Gives a route or a price list another name. */
export function NameSheet(props: NameFieldsProps & { visible: boolean; description?: string }) {
  const { visible, description, ...fields } = props
  return (
    <ExpenseSheet visible={visible} title={fields.title} description={description} onClose={fields.onClose}>
      <NameFields {...fields} />
    </ExpenseSheet>
  )
}

function NameFields({ title, name, maxLength, onSave, onClose }: NameFieldsProps) {
  // The name is read only when the fields mount. If it changes while they are open, what was typed
  // stays.
  const [text, setText] = useState(name)
  const { isBusy, error, submit } = useSubmit()
  // Trimmed only to judge the button, which stays disabled for blanks alone. onSave gets the text
  // as it was typed.
  const typed = text.trim()
  const save = () =>
    submit(async () => {
      // Closing waits for the save, so if that throws, the sheet stays open with the text in it.
      await onSave(text)
      onClose()
    })
  return (
    <>
      <Input autoFocus aria-label={title} maxLength={maxLength} value={text} onChangeText={setText} />
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={!typed || typed === name} onPress={save}>
        حفظ
      </Button>
    </>
  )
}
