/*
 * Renders a sheet that collects a phone number and asks the service to start a link, by code or by
 * QR. The sheet is open exactly while `request` is set, and its body is mounted only then, so what
 * was typed is dropped on closing and the next opening starts from `phone` again. Submitting goes
 * through `usePairingRequest`, which hands the outcome to `onAnswer`. Nothing here closes the
 * sheet after an answer: the owner does that by clearing `request`.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { WaOwnMethod } from '@/core/messaging/ownNumber/ownNumber'
import { localMobile } from '@/core/values/localPhone'
import { digitsOnly } from '@/core/values/typedNumbers'
import { linkWaOwn, switchWaOwnMethod } from '@/store/webService/ownNumber'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Text } from '@/ui/text/Text'
import { type TakeAnswer, usePairingRequest } from './usePairingRequest'

export type LinkSheetRequest = {
  /** The business had a number before. */
  readonly relink: boolean
  /** A QR code is on show, and the user would rather type a code. */
  readonly switching: boolean
}

type LinkSheetProps = {
  request: LinkSheetRequest | undefined
  /** To start from. */
  phone: string | undefined
  onAnswer: TakeAnswer
  onClose: () => void
}

/** Asks for the phone number whose WhatsApp is to be linked. */
export function LinkSheet({ request, phone, onAnswer, onClose }: LinkSheetProps) {
  const title = request && titleOf(request)
  return (
    <CardSheet visible={Boolean(request)} label={title} onClose={onClose}>
      <View style={styles.form}>
        <Text role="heading" aria-level={2} bold size={18}>
          {title}
        </Text>
        {request && <LinkBody {...request} phone={phone} onAnswer={onAnswer} />}
      </View>
    </CardSheet>
  )
}

/**
 * Switching wins over relinking: with both flags true the title is that of the code, not of the
 * relink.
 */
function titleOf({ relink, switching }: LinkSheetRequest): string {
  if (switching) return 'رمز الربط'
  return relink ? 'أعد ربط رقمك' : 'اربط رقمك'
}

/** As it is dialled at home, or with the code of its country. */
function typedForm(phone: string | undefined): string {
  // The plus is put back after reducing to digits, so '+218910000000' and '218910000000' start out
  // alike, as '0910000000'. With no digits the empty text is returned as it is, and the field
  // shows its placeholder instead of a lone plus.
  const digits = digitsOnly(phone ?? '')
  return digits && localMobile(`+${digits}`)
}

type LinkBodyProps = LinkSheetRequest & Pick<LinkSheetProps, 'phone' | 'onAnswer'>

function LinkBody({ relink, switching, phone, onAnswer }: LinkBodyProps) {
  // Computed on mount only, so a `phone` that changes while the sheet is open does not overwrite
  // what the user is typing.
  const [typed, setTyped] = useState(() => typedForm(phone))
  const [method, setMethod] = useState<WaOwnMethod>()
  const { isBusy, error, ask } = usePairingRequest(onAnswer)
  // `method` keeps its value after a request ends, so it counts only while busy. That way just the
  // control that was pressed shows progress.
  const asked = isBusy ? method : undefined

  const askFor = (method: WaOwnMethod) => {
    const phone = typed.trim()
    // The keyboard's done key calls this directly and passes by the button's `disabled`, so the
    // check has to be here too. Only a code needs a number: a QR may be asked for with the field
    // empty.
    if (isBusy || (method === 'code' && !phone)) return
    setMethod(method)
    void ask(() => (switching ? switchWaOwnMethod({ method, phone }) : linkWaOwn({ phone, method, relink })))
  }

  return (
    <>
      <Field
        label="رقم واتساب"
        hint="رقم واتساب على الهاتف الذي ستدخل فيه الرمز. لغير الليبي اكتبه برمز الدولة. يُفضَّل واتساب للأعمال."
      >
        <Input
          placeholder="0910000000"
          keyboardType="phone-pad"
          autoComplete="tel"
          returnKeyType="done"
          value={typed}
          onChangeText={setTyped}
          onSubmitEditing={() => askFor('code')}
          style={figureFieldStyle}
        />
      </Field>
      <RefusalNote text={error} />
      <Button busy={asked === 'code'} disabled={isBusy || !typed.trim()} onPress={() => askFor('code')}>
        احصل على رمز الربط
      </Button>
      {!switching && (
        <TextLink
          label={asked === 'qr' ? 'يجري التجهيز…' : 'أو اعرض رمز QR لمسحه من هاتف آخر'}
          disabled={isBusy}
          onPress={() => askFor('qr')}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({ form: { gap: 12, paddingBottom: 10 } })
