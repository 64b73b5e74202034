/*
 * Turns an offer chosen on a member's row into a new page, a look through his eyes, or a sheet.
 * `run` sets state and `sheets` draws from it, so the page has to render `sheets` or the questions
 * would never appear. Removal, phone and password share one card, while the project picker and the
 * new pass have sheets of their own. `onAccountChanged` tells the page when a phone was saved or a
 * pass was made.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import type { ShopMembership } from '@/core/team/membership'
import { saveMemberProjects } from '@/store/team/rosterWrites'
import { useProjects } from '@/store/views/projects'
import { startViewAs } from '@/store/writes/viewAs'
import { MultiPickSheet } from '@/ui/pickers/MultiPickSheet'
import { CardSheet } from '@/ui/sheets/CardSheet'
import type { MemberOffer } from './memberOffers'
import { PasswordPrompt, PhonePrompt, RemovalPrompt } from './memberPrompts'
import { type StaffPass, StaffPassSheet } from './StaffPassSheet'
import { memberName } from './wording'

/**
 * The offers that `run` does not settle in a branch of its own. A new kind of offer needs such a
 * branch or a place in `about`, or `setQuestion` will not type-check.
 */
type Question = { readonly about: 'remove' | 'phone' | 'password'; readonly member: ShopMembership }

/** Carries out what a member's row offers. `sheets` is placed in the page. */
export function useMemberActions(onAccountChanged: () => void) {
  const [question, setQuestion] = useState<Question>()
  // Kept apart from `question`, so the card can close while its content and label are still there.
  // `question` is emptied only in `onClosed`.
  const [isAsking, setAsking] = useState(false)
  // Held here and not in the password prompt, because the prompt is gone by the time the pass is
  // shown.
  const [pass, setPass] = useState<StaffPass>()
  const [engineer, setEngineer] = useState<ShopMembership>()

  const run = (offer: MemberOffer, member: ShopMembership) => {
    if (offer === 'permissions') return router.push({ pathname: '/permissions', params: { uid: member.uid } })
    if (offer === 'projects') return setEngineer(member)
    if (offer === 'viewAs') return lookAs(member)
    setQuestion({ about: offer, member })
    setAsking(true)
  }

  // Runs while the password question is still open, so the pass is stored now and its sheet
  // appears once `question` is empty. The page hears of the change at once, without waiting for
  // that sheet to be closed.
  const showPass = (made: StaffPass) => {
    setPass(made)
    onAccountChanged()
  }

  const onClose = () => setAsking(false)
  const sheets = (
    <>
      <CardSheet
        visible={isAsking}
        label={question && memberName(question.member)}
        onClose={onClose}
        onClosed={() => setQuestion(undefined)}
      >
        {question?.about === 'remove' && (
          <RemovalPrompt key={question.member.uid} member={question.member} onClose={onClose} />
        )}
        {question?.about === 'phone' && (
          <PhonePrompt
            key={question.member.uid}
            member={question.member}
            onClose={onClose}
            onSaved={onAccountChanged}
          />
        )}
        {question?.about === 'password' && (
          <PasswordPrompt
            key={question.member.uid}
            member={question.member}
            onClose={onClose}
            onPass={showPass}
          />
        )}
      </CardSheet>
      {/* A phone presents one sheet at a time, so the pass waits until the question has left. */}
      {pass && !question && <StaffPassSheet pass={pass} onClose={() => setPass(undefined)} />}
      {engineer && <ProjectsSheet engineer={engineer} onClose={() => setEngineer(undefined)} />}
    </>
  )

  return { run, sheets }
}

/** It begins where his own day begins. */
function lookAs(member: ShopMembership): void {
  // The view is started before the move, so the home page is reached with it already begun.
  startViewAs(member)
  router.dismissTo('/home')
}

function ProjectsSheet({ engineer, onClose }: { engineer: ShopMembership; onClose: () => void }) {
  const projects = useProjects()
  // Until the projects are there the list is empty, and the `empty` text below tells loading apart
  // from a business without projects. Closed projects stay on the list with a note.
  const options = (projects ?? NO_ROWS).map(({ id, name, closedAt }) => ({
    value: id,
    label: name,
    detail: closedAt ? 'مشروع مغلق' : undefined,
  }))
  return (
    <MultiPickSheet
      title={`مشاريع ${memberName(engineer)}`}
      hint="يرى المشاريع التي تختارها له، ولا يرى غيرها."
      options={options}
      initial={engineer.projects ?? NO_ROWS}
      empty={projects ? 'لا مشاريع في هذا النشاط بعد.' : 'جارٍ التحميل…'}
      onSave={(ids) => saveMemberProjects(engineer.shopUid, engineer.uid, ids)}
      onClose={onClose}
    />
  )
}
