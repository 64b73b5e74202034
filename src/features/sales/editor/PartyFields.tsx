/*
 * Edits the customer, the date, the price level and the project of the held form. Choosing a
 * customer, from the row or from the sheet, runs through one shared hook, which combines the
 * choice and the pricing hook's `repriced` into a single new form. The wholesale switch reprices
 * the lines with the same function but leaves the party alone. Row and sheet both work on the held
 * form, so they stay in step without passing values to each other.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { movedSwitch } from '@/core/sales/customerPrices'
import { WALK_IN } from '@/core/sales/invoice'
import { useProjects } from '@/store/views/projects'
import { useSetting, useWords } from '@/store/views/settings'
import { changeForm } from '@/ui/forms/heldForm'
import { ChoiceField } from '@/ui/pickers/ChoiceField'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { type CustomerChoice, CustomerPicker, type CustomerPickerProps } from './CustomerPicker'
import { useFormField, useFormValue, useHeldForm } from './heldForm'
import { withCustomer } from './invoiceForm'
import { useFormPricing } from './useFormPricing'

/** To whom the document goes, on which day, and for which of his projects. */
export function PartyFields() {
  const words = useWords()
  const { party, label, choose } = usePartyChoice()
  const [date, setDate] = useFormField('date')
  const [isChoosing, setChoosing] = useState(false)
  // A saved document does not offer its project here, even when its customer has an id.
  const { saved } = useHeldForm().get()

  return (
    <>
      <View style={styles.row}>
        <View style={styles.customer}>
          <ChoiceField
            label={`ال${words.customer}`}
            hint={label}
            value={party.name}
            placeholder={WALK_IN}
            onOpen={() => setChoosing(true)}
            onClear={() => choose({ name: '' })}
          />
        </View>
        <View style={styles.date}>
          {/* After it the walk would open the product picker, before anybody has asked for that. */}
          <DayField flow={false} label="التاريخ" value={date} onChange={setDate} />
        </View>
      </View>
      <WholesaleSwitch />
      {party.id && !saved ? <ProjectField customerId={party.id} /> : null}
      {isChoosing && <PartyPicker onClose={() => setChoosing(false)} />}
    </>
  )
}

/** The sheet in which the open form gets its customer. */
export function PartyPicker({ flow, onClose }: Pick<CustomerPickerProps, 'flow' | 'onClose'>) {
  const symbol = useSetting('currencySymbol')
  const { party, choose } = usePartyChoice()
  // A party that has only a name gives that name as the first search, while one with an id starts
  // from an empty search.
  return (
    <CustomerPicker
      initialQuery={party.id ? '' : party.name}
      decimals={useHeldForm().get().decimals}
      symbol={symbol}
      flow={flow}
      onPick={(choice) => {
        choose(choice)
        onClose()
      }}
      onClose={onClose}
    />
  )
}

function usePartyChoice() {
  const held = useHeldForm()
  const party = useFormValue((form) => form.party)
  const { label, repriced } = useFormPricing()
  // The form is read when the choice is made, not when the hook ran, so the new form builds on the
  // latest edits.
  const choose = (choice: CustomerChoice) => held.set(withCustomer(held.get(), choice, repriced))
  return { party, label, choose }
}

/** Drawn where goods have a second price. */
function WholesaleSwitch() {
  const held = useHeldForm()
  const { wholesaleOn, isWholesale, customer, repriced } = useFormPricing()
  if (!wholesaleOn) return null

  const move = (isOn: boolean) => {
    const { lines, party } = held.get()
    // The switch state and the lines go into one change, so no reader sees the new price level
    // beside old prices. `isOn` is passed along because the form still holds the old level while
    // the lines are being priced.
    changeForm(held, {
      wholesale: movedSwitch(customer, isOn),
      lines: repriced(lines, party.id, isOn),
    })
  }
  return (
    <Group>
      <Toggle label="بسعر الجملة" value={isWholesale} onChange={move} />
    </Group>
  )
}

/** Drawn only for a customer who has projects. */
function ProjectField({ customerId }: { customerId: RecordId }) {
  const words = useWords()
  const [projectId, setProjectId] = useFormField('projectId')
  // A closed project stays in the list only while the form already points to it; otherwise the
  // picker would show that choice as none.
  const projects = useProjects(customerId)?.filter(({ id, closedAt }) => !closedAt || id === projectId)
  if (!projects?.length) return null

  const options = projects.map(({ id, name }) => ({ value: id, label: name }))
  return (
    <Picker
      label={words.projectThe}
      flow={false}
      value={projects.some(({ id }) => id === projectId) ? projectId : ''}
      options={[{ value: '', label: `بلا ${words.project}` }, ...options]}
      onChange={(id) => setProjectId(id || undefined)}
    />
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  customer: { flex: 3 },
  date: { flex: 2 },
})
