import { router } from 'expo-router'
import { useState } from 'react'

import { upsertCustomer } from '@/books/parties/customers'
import { saveProject } from '@/books/projects/projects'
import {
  type AreaTerms,
  areaTermsProblem,
  areaValue,
  type ContractMode,
  contractMode,
} from '@/core/projects/contract/areaContract'
import { type Project, type ProjectStatus, projectStatus } from '@/core/projects/project'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { isAlike } from '@/store/views/likeness'
import { useHasModule, useSetting, useWords } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

export type ProjectCustomer = { readonly id?: RecordId; readonly name: string }

type FormTexts = {
  readonly name: string
  readonly customer: ProjectCustomer
  readonly site: string
  readonly mode: ContractMode
  readonly value: string
  readonly area: string
  readonly rate: string
  readonly startOn?: IsoDay
  readonly endOn?: IsoDay
  readonly status: ProjectStatus
  readonly notes: string
}

const amountText = (amount: MoneyAmount | undefined, decimals: number) =>
  amount ? toDecimalString(amount, decimals) : ''

function textsOf(project: Project | undefined, customer: ProjectCustomer, decimals: number): FormTexts {
  return {
    name: project?.name ?? '',
    customer,
    site: project?.site ?? '',
    mode: contractMode(project),
    value: amountText(project?.contractValue, decimals),
    area: project?.area ? String(project.area.total) : '',
    rate: amountText(project?.area?.rate, decimals),
    startOn: project ? project.startOn : isoDay(),
    endOn: project?.endOn,
    status: project ? projectStatus(project) : 'active',
    notes: project?.notes ?? '',
  }
}

/** A project as it is typed, and its saving. A business without the module writes its name alone. */
export function useProjectForm(project: Project | undefined, customer: ProjectCustomer) {
  const words = useWords()
  const decimals = useSetting('decimals')
  const isFull = useHasModule('projects')
  const [id] = useState(() => project?.id ?? newId())
  const [opening] = useState(() => textsOf(project, customer, decimals))
  const [form, setForm] = useState(opening)
  const leaveFreely = useLeaveQuestion(!isAlike(form, opening, 2))
  const { isBusy, error, setError, submit } = useSubmit()

  const isByArea = form.mode === 'area'
  const area: AreaTerms = { total: parseQty(form.area) ?? 0, rate: parseMoney(form.rate, decimals) }
  const value = isByArea
    ? areaTermsProblem(area)
      ? 0
      : areaValue(area, decimals)
    : parseMoney(form.value, decimals)

  function problem(): string | null {
    const { name, startOn, endOn } = form
    if (!name.trim()) return `اكتب اسم ${words.projectThe}.`
    if (!form.customer.name.trim()) return `اختر ال${words.customer}.`
    if (!isFull) return null
    if (startOn && endOn && endOn < startOn) return 'موعد التسليم قبل البداية.'
    return isByArea ? areaTermsProblem(area) : null
  }

  const detailsOf = ({ site, startOn, endOn, status, notes, mode }: FormTexts): Partial<Project> => ({
    site: site.trim() || undefined,
    contractValue: value || undefined,
    startOn,
    endOn,
    status,
    notes: notes.trim() || undefined,
    funding: mode === 'client' ? 'client' : 'fixed',
    area: isByArea ? area : undefined,
  })

  const save = () => {
    const refusal = problem()
    if (refusal) return setError(refusal)
    return submit(async () => {
      const customerName = form.customer.name.trim()
      const customerId = form.customer.id ?? (await upsertCustomer({ name: customerName }))
      if (!customerId) throw new Error('The customer was not saved.')
      await saveProject({
        id,
        customerId,
        customerName,
        name: form.name.trim(),
        ...(isFull && detailsOf(form)),
      })
      leaveFreely(() => (project ? goBack() : router.replace({ pathname: '/project/[id]', params: { id } })))
    })
  }

  return {
    form,
    change: (fields: Partial<FormTexts>) => setForm((before) => ({ ...before, ...fields })),
    isFull,
    value,
    isBusy,
    error,
    save,
  }
}

export type ProjectEditing = ReturnType<typeof useProjectForm>
