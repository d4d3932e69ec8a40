import { UNIT_COST_DECIMALS } from "../../core/rules/money";
import { roundTo, sum } from "../../core/rules/rounding";
import { capitalizeWords } from "../../core/rules/text";
import { getPurchasePlaceKey } from "../purchaseChoices";
import type { InvoiceApplyLine, InvoiceApplyRequest } from "./scanRequests";

type PaidLine = Pick<
  InvoiceApplyLine,
  "productId" | "variantId" | "componentId" | "createNewExplicit" | "productName" | "unitsPerPackage"
> &
  Pick<InvoiceApplyLine, "quantity" | "unitPrice" | "discount" | "taxAmount">;

interface PaidInvoice {
  lines: readonly PaidLine[];
  totals: Pick<InvoiceApplyRequest["totals"], "discount" | "total">;
}

/**
 * Calculates what one unit of each line costs the store. Units that come free share what is paid for others of the same
 * goods: of "12 + 2", all 14 cost less.
 */
export function listUnitCosts(invoice: PaidInvoice): number[] {
  const amounts = listPaidAmounts(invoice);
  const paid = invoice.lines.map((line, position) => ({
    ...line,
    amount: amounts[position] ?? 0,
    key: getGoodsKey(line),
  }));
  return paid.map((line) => {
    const sameGoods = paid.filter(({ key }) => key === line.key);
    const sharing = sameGoods.some((each) => getLineValue(each) < 1) ? sameGoods : [line];
    const cost = sum(sharing.map(({ amount }) => amount)) / sum(sharing.map(({ quantity }) => quantity));
    // Of thousands of screws, each tenth of a cent counts.
    const isUnpacked = (line.unitsPerPackage ?? 1) > 1;
    return roundTo(cost, isUnpacked ? UNIT_COST_DECIMALS : 2);
  });
}

/** New goods have no id yet, but one name is added only once. */
const getGoodsKey = (line: PaidLine) =>
  line.createNewExplicit ? capitalizeWords(line.productName) : getPurchasePlaceKey(line);

const getLineValue = ({ quantity, unitPrice, discount }: PaidLine) => Math.max(0, quantity * unitPrice - discount);

/**
 * Calculates what the store pays for each line. The invoice's taxes, freight, discount and rounding are spread over the
 * goods, except that each line keeps its own tax.
 */
function listPaidAmounts({ lines, totals }: PaidInvoice): number[] {
  const values = lines.map(getLineValue);
  const value = sum(values);
  const left = value > 0 ? Math.max(0, 1 - totals.discount / value) : 0;
  const amounts = lines.map(({ taxAmount }, position) => (values[position] ?? 0) * left + taxAmount);
  const amount = sum(amounts);
  return amounts.map((part) => (amount > 0 ? (part / amount) * totals.total : 0));
}
