/*
 * Shows how a marketplace sale breaks down into commission, shipping, withholdings and net
 * proceeds, with the figures that getMarketplaceAccounting returns. The card adds up nothing
 * itself. Two flags shape it: isConfirmed picks the wording of the net amount and drops the
 * warning, and showsProfit adds the cost of the goods with the note on how profit is reckoned.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { AmountLine } from "../../ui/AmountLine";
import { getMarketplaceAccounting } from "./orderMoney";

/** What the marketplace took of an order; nothing for the store's own. */
export function MercadoLibreAccountingCard({ order, showsProfit }: { order: Fields; showsProfit: boolean }) {
  const accounting = getMarketplaceAccounting(order);
  // An order without a marketplace provider gives null here, so ResultLines can place the card in
  // every summary without asking first.
  if (!accounting) return null;
  const { isConfirmed, customerPaidAmount, platformCommission, sellerShippingCost, taxWithholding } = accounting;
  return (
    <section
      aria-label="Contabilidad de Mercado Libre"
      className="flex flex-col gap-1 rounded-control border border-line p-3"
    >
      <AmountLine label="Venta de productos">{formatMoney(customerPaidAmount)}</AmountLine>
      <AmountLine label="Comisiones de la plataforma">{formatMoney(platformCommission)}</AmountLine>
      <AmountLine label="Envío a cargo del comercio">{formatMoney(sellerShippingCost)}</AmountLine>
      {taxWithholding > 0 && <AmountLine label="Retenciones">{formatMoney(taxWithholding)}</AmountLine>}
      <AmountLine
        label={isConfirmed ? "Neto a recibir en Mercado Pago" : "Neto estimado en Mercado Pago"}
        className="font-semibold"
      >
        {formatMoney(accounting.sellerNetProceeds)}
      </AmountLine>
      {showsProfit && <AmountLine label="Capital de productos">{formatMoney(accounting.itemsCost)}</AmountLine>}
      {!isConfirmed && <p className="text-warn">Pendiente de confirmar con el detalle completo del pago.</p>}
      {showsProfit && <p className="text-muted">Ganancia = neto recibido menos capital de productos.</p>}
    </section>
  );
}
