/*
 * Holds a project as it is typed, checks it and writes it. The stored project, or defaults for a
 * new one, become the opening texts, and the draft starts from them. Comparing draft and opening
 * tells whether leaving needs a question and whether the fund terms were touched. On saving,
 * problem runs first, then the texts are turned back into project fields, those of an edited
 * project are cut down to what differs from the project as it was opened, and saveProject receives
 * them together with any new terms.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { saveProject } from '@/books/projects/projects'
import {
  type AreaTerms,
  areaTermsProblem,
  areaValue,
  type ContractMode,
  contractMode,
} from '@/core/projects/contract/areaContract'
import type { ContractTerms } from '@/core/projects/contract/contract'
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { type Project, type ProjectStatus, projectStatus } from '@/core/projects/project'
import { newId, type RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { businessTypeOf } from '@/core/trade/businessTypes'
import { type IsoDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import type { PlainMap } from '@/core/values/plainMap'
import { parseQty } from '@/core/values/typedNumbers'
import {
  type FundTermsDraft,
  termsDraftOf,
  termsDraftProblem,
  termsInputOf,
} from '@/features/projects/fund/terms/fundTermsDraft'
import { useCapabilities } from '@/store/team/capabilities'
import { isAlike } from '@/store/views/likeness'
import { useContract } from '@/store/views/projects'
import { useHasModule, useSetting, useWords } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

/**
 * Without an id the customer is not in the books yet; save then gives him the id kept for a new
 * customer.
 */
export type ProjectCustomer = { readonly id?: RecordId; readonly name: string }

/**
 * Sums, area and rate stay as typed text and are parsed on every render, so a half-typed number is
 * never rewritten under the user's fingers.
 */
type FormTexts = {
  readonly name: string
  readonly customer: ProjectCustomer
  readonly site: string
  readonly mode: ContractMode
  /** How he earns on a client's fund. */
  readonly terms: FundTermsDraft
  readonly value: string
  readonly area: string
  readonly rate: string
  readonly startOn?: IsoDay
  readonly endOn?: IsoDay
  readonly status: ProjectStatus
  readonly notes: string
}

/**
 * A missing amount and a zero both give an empty field.
 */
const amountText = (amount: MoneyAmount | undefined, decimals: number) =>
  amount ? toDecimalString(amount, decimals) : ''

type Opened = {
  readonly project: Project | undefined
  readonly customer: ProjectCustomer
  readonly contract: ContractTerms | null | undefined
  /** Of a new project. */
  readonly usualMode: ContractMode
}

/**
 * An edited project without a start day keeps it empty; today is filled in for a new one alone.
 */
function textsOf({ project, customer, contract, usualMode }: Opened, decimals: number): FormTexts {
  return {
    name: project?.name ?? '',
    customer,
    site: project?.site ?? '',
    mode: project ? contractMode(project) : usualMode,
    terms: termsDraftOf(contract, { isFirst: !isClientFunded(project), decimals }),
    value: amountText(project?.contractValue, decimals),
    area: project?.area ? String(project.area.total) : '',
    rate: amountText(project?.area?.rate, decimals),
    startOn: project ? project.startOn : isoDay(),
    endOn: project?.endOn,
    status: project ? projectStatus(project) : 'active',
    notes: project?.notes ?? '',
  }
}

/** What was changed elsewhere while the form was open stays so, unless it was changed here as well. */
function changedSince(opened: Project | undefined, details: Partial<Project>): Partial<Project> {
  // A new project writes all its details. For an edited one, a field emptied here is undefined
  // against its old value, so it differs and stays in the result as a field to clear.
  if (!opened) return details
  const before: PlainMap = { ...opened }
  return Object.fromEntries(
    Object.entries(details).filter(([field, value]) => !isEqual(before[field], value)),
  )
}

/** A project as it is typed, and its saving. A business without the module writes its name alone. */
export function useProjectForm(project: Project | undefined, customer: ProjectCustomer) {
  const words = useWords()
  const decimals = useSetting('decimals')
  const isFull = useHasModule('projects')
  const contract = useContract(project?.id)
  const isContractor = businessTypeOf({ businessType: useSetting('businessType') }) === 'contracting'
  const { sell, manageExpenses } = useCapabilities()
  // The hook stands first in the chain, so the short circuit can't skip it and change the order of
  // hooks.
  const hasFunds = useHasModule('paymentPlans') && sell && manageExpenses
  // Made once for the life of the form, so a second try after a failed save names the same
  // customer.
  const [newCustomerId] = useState(newId)
  // The project as it was on the first render. Later changes of the prop don't move it, which is
  // what lets changedSince tell an edit made here from one made elsewhere.
  const [opened] = useState(project)
  const { opening, form, setForm } = useOpenForm(() =>
    textsOf({ project, customer, contract, usualMode: isContractor ? 'client' : 'fixed' }, decimals),
  )
  const change = (fields: Partial<FormTexts>) => setForm((before) => ({ ...before, ...fields }))
  const idOfNew = useKeptForm(`project ${project?.id ?? `of ${customer.id}`}`, form, opening, change)
  const id = project?.id ?? idOfNew
  const leaveFreely = useLeaveQuestion(!isAlike(form, opening, 2))
  const { isBusy, error, setError, submit } = useSubmit()

  const isByArea = form.mode === 'area'
  // Terms are sent when they are asked for and either the terms object is no longer the opening
  // one, or the project was not client funded when opened and so needs its first terms.
  const asksForTerms = isFull && hasFunds && form.mode === 'client'
  // Another phone may be changing the terms that were left alone here.
  const hasNewTerms = asksForTerms && (form.terms !== opening.terms || !isClientFunded(opened))
  const area: AreaTerms = {
    total: parseQty(form.area) ?? 0,
    rate: parseFilled(form.rate, decimals, opened?.area?.rate),
  }
  // Area terms with a problem count as 0, so areaValue gets none that are incomplete. A 0 is later
  // written as no contract value.
  const value = isByArea
    ? areaTermsProblem(area)
      ? 0
      : areaValue(area, decimals)
    : parseFilled(form.value, decimals, opened?.contractValue)

  // Gives the first problem found, or null. Without the module the name and the customer are all
  // that is checked. An end on the same day as the start passes.
  function problem(): string | null {
    const { name, startOn, endOn } = form
    if (!name.trim()) return `اكتب اسم ${words.projectThe}.`
    if (!form.customer.name.trim()) return `اختر ال${words.customer}.`
    if (!isFull) return null
    if (startOn && endOn && endOn < startOn) return 'موعد التسليم قبل البداية.'
    if (asksForTerms) return termsDraftProblem(form.terms, value, decimals)
    return isByArea ? areaTermsProblem(area) : null
  }

  // Blank texts and a value of 0 become undefined. A project by area has no funding of its own: it
  // is written as 'fixed' with its area beside it, and leaving that mode clears the area.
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
      const { id: customerId = newCustomerId, name } = form.customer
      // With the module off the other fields are not passed at all, so a form that shows the name
      // alone can't overwrite them.
      const details = isFull ? changedSince(opened, detailsOf(form)) : {}
      await saveProject(
        { id, customerId, customerName: name.trim(), name: form.name.trim(), ...details },
        {
          newCustomer: customerId === newCustomerId,
          fundTerms: hasNewTerms ? termsInputOf(form.terms, id, decimals, contract) : undefined,
        },
      )
      // Reached after saveProject has succeeded; a failure leaves the form open with its draft. A
      // new project replaces the form in the history, so going back from its page doesn't return
      // to the form.
      leaveFreely(() => (project ? goBack() : router.replace({ pathname: '/project/[id]', params: { id } })))
    })
  }

  return {
    id,
    form,
    change,
    isFull,
    asksForTerms,
    value,
    isBusy,
    error,
    save,
  }
}

export type ProjectEditing = ReturnType<typeof useProjectForm>
