/*
 * A form for the name, code and kind of an account that the owner adds or changes. Edits gather in
 * local state and reach the books only through save, which checks them first and closes the form
 * once the write is done. The same comparison with the opening account decides whether leaving or
 * cancelling has to ask first.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveCustomAccount } from '@/books/accounting/addedAccounts'
import type { ChartAccount } from '@/core/money/chart'
import { ACCOUNT_KINDS } from '@/features/accounting/accountKinds'
import { isAlike } from '@/store/views/likeness'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Card } from '@/ui/page/Card'
import { askToDiscard, useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { Picker } from '@/ui/pickers/Picker'

const KINDS = ACCOUNT_KINDS.map(({ kind, title }) => ({ value: kind, label: title }))

/** `account` is what the form opens with: a blank one, or a stored one that is changed. */
export function AccountForm({ account, onClose }: { account: ChartAccount; onClose: () => void }) {
  // The prop is read only at the first render, so a parent that switches to another account has to
  // mount the form anew, as OwnAccounts does with its key.
  const [form, setForm] = useState(account)
  const { isBusy, error, setError, submit } = useSubmit(() => 'تعذّر الحفظ، حاول مجددًا.')
  const change = (fields: Partial<ChartAccount>) => setForm((before) => ({ ...before, ...fields }))
  const isWritten = !isAlike(form, account, 1)
  // A blank account has a fresh id each time it is opened, so its id would never find an earlier
  // draft. An empty name marks it as new, and all new accounts share one key, while a stored
  // account is kept under its own id.
  useKeptForm(`own account ${account.name ? account.id : undefined}`, form, account, change)
  useLeaveQuestion(isWritten)

  // The name is checked before the code, and a blank in either stops the save with its own
  // message. onClose comes after the awaited write, so a failed save leaves the form open with
  // what was typed.
  const save = () => {
    if (!form.name.trim()) return setError('اكتب اسم الحساب.')
    if (!form.code.trim()) return setError('اكتب رقم الحساب، مثلاً 5900.')
    return submit(async () => {
      await saveCustomAccount(form)
      onClose()
    })
  }

  return (
    <FlowScope>
      <Card style={styles.form}>
        <Field label="اسم الحساب">
          <Input autoFocus maxLength={60} value={form.name} onChangeText={(name) => change({ name })} />
        </Field>
        <Field label="رقم الحساب">
          <Input
            placeholder="5900"
            maxLength={20}
            value={form.code}
            onChangeText={(code) => change({ code })}
          />
        </Field>
        <Picker label="النوع" value={form.kind} options={KINDS} onChange={(kind) => change({ kind })} />
        <RefusalNote text={error} />
        <View style={styles.pair}>
          <Button busy={isBusy} onPress={save} style={styles.grow}>
            حفظ الحساب
          </Button>
          <Button
            variant="secondary"
            disabled={isBusy}
            onPress={() => (isWritten ? askToDiscard(onClose) : onClose())}
          >
            إلغاء
          </Button>
        </View>
      </Card>
    </FlowScope>
  )
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  grow: { flex: 1 },
})
