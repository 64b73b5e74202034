/*
 * Previews the next fund statement and issues it. The draft is worked out from the project, the
 * fund, the client's credit, the typed part of the fee and the final switch, so the preview
 * follows each change. Issuing hands over the choices, not the draft, under an id made when the
 * sheet opened. After that the sheet closes and the statement opens.
 */
import { Fragment, useState } from 'react'
import { StyleSheet } from 'react-native'

import { issueFundStatement } from '@/books/projects/fund/statements'
import { groupsByKind } from '@/core/projects/fund/fundCostLines'
import { type FundStatementDraft, statementDraft } from '@/core/projects/fund/fundDraft'
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import { fundStatementTitle } from '@/core/projects/fund/fundStatement'
import type { Project } from '@/core/projects/project'
import { newId } from '@/core/records/record'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { Folded } from '@/features/projects/Folded'
import { openStatement } from '@/features/projects/fund/openStatement'
import { StatementLineRow } from '@/features/projects/fund/statement/StatementLineRow'
import { costLines, draftSums, kindLine } from '@/features/projects/fund/statement/statementLines'
import { useMoneyText } from '@/store/views/moneyText'
import { useCreditOf } from '@/store/views/parties'
import { useSetting, useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Sheet } from '@/ui/panels/statement'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'

type StatementSheetProps = { project: Project; fund: FundFigures; onClose: () => void }

/** Shows what the next statement bills before it is issued. */
export function StatementSheet({ project, fund, onClose }: StatementSheetProps) {
  const { customer } = useWords()
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const spendable = useCreditOf(project.customerId)
  // newId is passed as a function, so React calls it once, when the sheet mounts. Pressing again
  // after a failure therefore issues under the same id.
  const [id] = useState(newId)
  const [isFinal, setFinal] = useState(false)
  // Undefined means the field was never touched, and it then shows the proposed part. Once emptied
  // it holds a blank text, so the field stays blank with the proposal as its placeholder.
  const [typedPart, setTypedPart] = useState<string>()
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر إصدار الكشف. حاول مجددًا.'),
  )
  // An emptied field takes the proposed part, and only a typed 0 bills none.
  const feePart = typedPart?.trim() ? parseMoney(typedPart, decimals) : undefined
  const draft = statementDraft(project, fund, { spendable, final: isFinal, feePart }, decimals)
  // Both conditions are needed: a statement with no new spending can still bill a fee, and
  // spending lines keep it from being empty even if the total is 0.
  const isEmpty = draft.total === 0 && draft.lines.length === 0
  const proposedPart = toDecimalString(draft.feePart, decimals)

  // feePart stays undefined when nothing was typed, so an untouched field and an emptied one are
  // issued alike. A typed 0 is passed on as 0. The sheet closes and the statement opens only once
  // it has been issued.
  const issue = () =>
    submit(async () => {
      await issueFundStatement({ id, project, feePart, final: isFinal })
      onClose()
      openStatement(id)
    })

  // A problem in the draft is shown ahead of an error from an earlier attempt, and it disables the
  // button. An empty draft disables it too, and the footer then points to the request sheet. The
  // fee field appears only if the terms have a fixed fee above zero.
  return (
    <EditSheet
      title={fundStatementTitle(draft.number)}
      busy={isBusy}
      onClose={onClose}
      footer={
        <>
          <RefusalNote text={draft.problem ?? error} />
          {isEmpty && (
            <Muted size={12.5}>لإرسال الكشف مع طلب عهدة دون مصروفات جديدة، استعمل «اطلب عهدة جديدة».</Muted>
          )}
          <Button busy={isBusy} disabled={draft.problem !== null || isEmpty} onPress={issue}>
            {`أصدر الكشف رقم ${draft.number}`}
          </Button>
        </>
      }
    >
      <Muted>
        {`المصروفات منذ الكشف السابق والأتعاب في فاتورة واحدة على ال${customer}، تُسدَّد من العهدة، وما لا تغطيه العهدة يبقى مستحقًا.`}
      </Muted>
      <Draft draft={draft} fund={fund} />
      {fund.terms.fee > 0 && (
        <Field label="جزء الأتعاب الثابتة في هذا الكشف" hint={`الباقي منها ${written(draft.feeLeft)}`}>
          <NumericInput
            placeholder={proposedPart}
            value={typedPart ?? proposedPart}
            onChangeText={setTypedPart}
          />
        </Field>
      )}
      <Group>
        <Toggle
          label="هذا الكشف الأخير"
          hint="آخر كشف في المشروع: تُفوتر فيه بقية الأتعاب الثابتة أو بقية السعر المتفق عليه."
          value={isFinal}
          onChange={setFinal}
        />
      </Group>
    </EditSheet>
  )
}

/**
 * Each kind of cost gets one summary line, with its single costs folded below it. The sums follow
 * even when there are no lines, since a statement may bill fees alone.
 */
function Draft({ draft, fund }: { draft: FundStatementDraft; fund: FundFigures }) {
  const { customer } = useWords()
  return (
    <Sheet>
      {draft.lines.length === 0 && <Muted style={styles.none}>لا مصروفات جديدة منذ الكشف الأخير.</Muted>}
      {groupsByKind(draft.lines).map((group) => (
        <Fragment key={group.kind}>
          <StatementLineRow line={kindLine(group)} />
          <Folded rows={costLines(group)}>{(line) => <StatementLineRow line={line} />}</Folded>
        </Fragment>
      ))}
      {draftSums(draft, fund.terms, `ال${customer}`).map((line) => (
        <StatementLineRow key={line.key} line={line} />
      ))}
    </Sheet>
  )
}

const styles = StyleSheet.create({ none: { padding: 14 } })
