/** The amounts of a purchase that isn't fully paid: its receipt must not say that it is. */
export function listPartialPayment(paid: number, owed: number, paidLabel = "Abono") {
  const balance = { method: "Saldo pendiente", amount: owed };
  return paid > 0 ? [{ method: paidLabel, amount: paid }, balance] : [balance];
}
