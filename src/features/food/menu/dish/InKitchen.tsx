/*
 * Sets the kitchen station of a dish and the name that the cook reads. The station is saved as
 * soon as it is picked. The name is kept locally while it is typed and saved on blur or when the
 * field unmounts, after which the field shows the stored value again.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet } from 'react-native'

import { saveMenuRow } from '@/books/food/menu'
import { cleanName } from '@/core/records/record'
import { writeMenu } from '@/features/food/menu/writeMenu'
import { useStations } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Section } from '@/ui/settings/Group'
import type { DishProps } from './DishPage'

const LONGEST_NAME = 60

/**
 * The picker needs a value for "no station", so '' stands for it here and is turned into undefined
 * on saving.
 */
const BY_CATEGORY = { value: '', label: 'حسب التصنيف' }

/** Which station cooks the dish, and what the cook reads. */
export function InKitchen({ dish, entry, mayChange }: DishProps) {
  const stations = useStations()
  // An id that matches none of the present stations finds nothing, and the picker then shows the
  // choice by category.
  const station = stations.find(({ id }) => id === entry?.station)
  const move = (id: string) =>
    writeMenu(() => saveMenuRow(dish.id, { station: id || undefined })).catch((error) => alertRefusal(error))
  return (
    <>
      <Section>المطبخ</Section>
      <Card style={styles.fields}>
        {stations.length > 1 && (
          <Picker
            flow={false}
            label="قسم المطبخ"
            value={station?.id ?? BY_CATEGORY.value}
            options={[BY_CATEGORY, ...stations.map(({ id, name }) => ({ value: id, label: name }))]}
            readOnly={!mayChange}
            onChange={move}
          />
        )}
        <KitchenName dish={dish} stored={entry?.kitchenName ?? ''} mayChange={mayChange} />
      </Card>
    </>
  )
}

type KitchenNameProps = Pick<DishProps, 'dish' | 'mayChange'> & { stored: string }

/** Saved when the field is left, by whatever way. */
function KitchenName({ dish, stored, mayChange }: KitchenNameProps) {
  // Undefined means nothing is being typed and the stored name is shown. An emptied field holds ''
  // instead, which differs from that and can be saved to clear the name.
  const [typed, setTyped] = useState<string>()
  const save = () => {
    // Leaving the field untouched, or with a name that cleans to the stored one, writes nothing.
    if (typed === undefined || cleanName(typed) === stored) return
    writeMenu(() => saveMenuRow(dish.id, { kitchenName: typed })).then(
      // From now on it follows what another phone may store.
      () => setTyped((now) => (now === typed ? undefined : now)),
      (error) => alertRefusal(error),
    )
  }
  // The cleanup below is set up once, on mounting. As an effect event this still sees the latest
  // typed and stored values, where a plain closure would keep those of the first render.
  const saveOnLeaving = useEffectEvent(save)
  useEffect(() => () => saveOnLeaving(), [])
  return (
    <Field
      label="اسمه في المطبخ"
      hint="الاسم الذي يقرؤه الطباخ على الورقة والشاشة، إن اختلف عن اسمه في الفاتورة."
    >
      <Input
        placeholder={dish.name}
        maxLength={LONGEST_NAME}
        editable={mayChange}
        value={typed ?? stored}
        onChangeText={setTyped}
        onBlur={save}
      />
    </Field>
  )
}

const styles = StyleSheet.create({ fields: { gap: 14 } })
