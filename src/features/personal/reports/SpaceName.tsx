/** The name of the space, as the list of businesses and its own home show it. */
import { useState } from 'react'

import { saveSettings } from '@/books/frame/settings'
import { SpaceForm } from '@/features/personal/pieces/SpaceForm'
import { useSetting, useSettingsLoaded } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { goBack } from '@/ui/page/goBack'
import { StatePage } from '@/ui/page/StatePage'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

const TITLE = 'الاسم'
const USUAL_NAME = 'محفظتي'

/**
 * The form waits for the settings because its state takes the name once, at mount. Mounted
 * earlier, it would start from the usual name and keep it after the stored one arrived.
 */
export function SpaceName() {
  const stored = useSetting('merchantName')
  return useSettingsLoaded() ? <NameForm stored={stored || USUAL_NAME} /> : <StatePage title={TITLE} />
}

function NameForm({ stored }: { stored: string }) {
  // Kept from the mount, so a later change of the stored name doesn't count as typing in the leave
  // question.
  const [opened] = useState(stored)
  const [name, setName] = useState(stored)
  const { isBusy, error, submit } = useSubmit()
  const leave = useLeaveQuestion(name !== opened)
  // The trimmed name is what is saved and checked: three spaces become an empty name and leave the
  // form incomplete. The leave question compares the untrimmed text.
  const merchantName = name.trim()

  const save = () =>
    submit(async () => {
      await saveSettings({ merchantName })
      leave(goBack)
    })
  return (
    <SpaceForm
      title={TITLE}
      action="حفظ"
      busy={isBusy}
      incomplete={merchantName === ''}
      error={error}
      onSave={save}
    >
      <Field label="اسم المساحة" hint="كما يظهر في قائمة أنشطتك وأعلى الرئيسية.">
        <Input placeholder={USUAL_NAME} maxLength={60} value={name} onChangeText={setName} />
      </Field>
    </SpaceForm>
  )
}
