import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveBudget } from '@/books/projects/budget'
import { COST_KINDS, type CostKind } from '@/core/projects/costKinds'
import type { Project } from '@/core/projects/project'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { useContract } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

type Texts = { readonly [Kind in CostKind]?: string }

export function BudgetForm({ project, onDone }: { project: Project; onDone: () => void }) {
  const decimals = useSetting('decimals')
  const stored = useContract(project.id)?.budget
  const [opening] = useState(stored)
  const [typed, setTyped] = useState<Texts>({})
  const { isBusy, error, submit } = useSubmit()
  useLeaveQuestion(Object.keys(typed).length > 0)

  const textOf = (kind: CostKind) => {
    const amount = opening?.[kind]
    return typed[kind] ?? (amount ? toDecimalString(amount, decimals) : '')
  }
  const save = () =>
    submit(async () => {
      const amounts = COST_KINDS.map(({ value }) => [
        value,
        parseFilled(textOf(value), decimals, opening?.[value]),
      ])
      await saveBudget(project.id, Object.fromEntries(amounts))
      onDone()
    })

  return (
    <FlowScope>
      <View style={styles.form}>
        {COST_KINDS.map(({ value, label }, place) => (
          <Field key={value} label={label}>
            <NumericInput
              autoFocus={place === 0}
              placeholder="0"
              value={textOf(value)}
              onChangeText={(text) => setTyped((before) => ({ ...before, [value]: text }))}
            />
          </Field>
        ))}
        <RefusalNote text={error} />
        <View style={styles.buttons}>
          <Button busy={isBusy} onPress={save} style={styles.save}>
            احفظ
          </Button>
          <Button variant="secondary" disabled={isBusy} onPress={onDone}>
            إلغاء
          </Button>
        </View>
      </View>
    </FlowScope>
  )
}

const styles = StyleSheet.create({
  form: { gap: 12, paddingHorizontal: 14, paddingBottom: 14 },
  buttons: { flexDirection: 'row', gap: 10 },
  save: { flex: 1 },
})
