/*
 * Checks the sales page of a project whose invoice was overpaid, with the surplus going to an
 * invoice that is not given this project.
 */
import { render, screen } from '@testing-library/react-native'
import { View } from 'react-native'

import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { SellerProject } from './SellerProject'

it('takes off the payments what has paid a sale outside the project, and so comes to what was collected', async () => {
  const project = aProject()
  const paid = anInvoice({ id: 'paid', projectId: project.id, total: 60_000 })
  await openTestBusiness({
    customers: [aCustomer()],
    projects: [project],
    invoices: [paid, anInvoice({ id: 'open', total: 40_000 })],
    payments: [aPayment({ invoiceId: 'paid', amount: 75_000 })],
  })
  render(
    <View>
      <SellerProject project={project} />
    </View>,
  )
  // 75 was paid on the invoice of 60 and 15 of it left for the other sale, so 75 − 15 = 60 is
  // collected.
  expect(screen.root).toHaveTextContent(/حُصّل\W*60\D.*الدفعات.*\D75\D.*خرج من هذه الدفعات.*\D15\D/)
})
