type Welcome = {
  readonly name: string
  readonly shopName: string
  readonly phone?: string
  readonly email?: string
  readonly link: string
}

/** What the owner sends to a new member of staff. The password is never in it: he hands that over himself. */
export function staffMessage({ name, shopName, phone, email = '', link }: Welcome): string {
  const signsInWith = phone ? `برقم هاتفك ${phone}` : `ببريدك ${email}`
  return [
    `مرحبًا ${name}،`,
    `أضافك ${shopName} إلى سابرل.`,
    `ادخل من «دخول الموظفين» ${signsInWith} وكلمة السر`,
    `حمّل التطبيق أو افتحه من: ${link}`,
  ].join('\n')
}
