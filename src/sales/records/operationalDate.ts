/** The day that a transaction counts for; where somebody chose it, `enteredAt` says when it was really made. */
export interface BusinessDates {
  date: string;
  operationalDate: string;
  backdatedEntry?: true;
  enteredAt?: string;
  entryNote?: string;
}

/** Somebody may record a sale under an earlier day, given as YYYY-MM-DD. It keeps the time of day at which it is made. */
export function getBusinessDates(now: Date, backdatedSaleDate: string): BusinessDates {
  const enteredAt = now.toISOString();
  const [year = 0, month = 0, day = 0] = backdatedSaleDate.split("-").map(Number);
  if (!year || !month || !day) return { date: enteredAt, operationalDate: enteredAt };
  const date = new Date(now);
  date.setFullYear(year, month - 1, day);
  return {
    date: date.toISOString(),
    operationalDate: date.toISOString(),
    backdatedEntry: true,
    enteredAt,
    entryNote: `Pedido ingresado el: ${now.toLocaleString("es-CO")}`,
  };
}
