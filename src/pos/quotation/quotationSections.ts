import { buildCartReceiptSection, type CartReceiptSection } from "../receipt/cartReceipt";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { getSalePaidInAdvance } from "./advancePaymentState";

/** The cart as it is, and beside it what it would cost if it were paid in advance, where somebody asked for that. */
export function buildQuotationSections(sale: PosSaleState, shell: PosShell): CartReceiptSection[] {
  const section = buildCartReceiptSection(sale, shell, { splitsDiscount: true });
  const paidInAdvance = getSalePaidInAdvance(sale, shell);
  if (!paidInAdvance) return [section];
  const sectionInAdvance = buildCartReceiptSection(paidInAdvance, shell, { splitsDiscount: true });
  return [
    { ...section, title: "Cotizacion para pago Contra Entrega" },
    { ...sectionInAdvance, key: "advance", title: "Cotizacion para pago adelantado" },
  ];
}
