/*
 * Renders the notes that follow from a chosen offer: its price, a shipping charge still to be
 * applied, the money collected on delivery, the registered guide and any error. One collection
 * summary, computed from the form, the offer and the order, decides whether the collection note
 * and the recalculation note appear. `explainCollection` turns that summary into a sentence, while
 * the guide's answer is filtered through `isWithoutGuide` so that a failed request isn't announced
 * as a registered guide. Nothing here changes the order or the form.
 */
import type { ReactNode } from "react";
import type { Fields } from "../../../core/rules/cloudValues";
import { formatMoney } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { getQuoteServiceName } from "../../../sales/parcel/carrierNames";
import { AmountLine } from "../../../ui/AmountLine";
import { getQuoteCarrierBrand } from "../../carrierBrands";
import { includedInCodChargeMode } from "../../quotes/cashOnDelivery";
import {
  type Envios99CollectionSummary,
  getCartCollection,
  getEnvios99CollectionSummary,
} from "../../quotes/collectionSummary";
import { quoteDataChangedMessage } from "../../quotes/quoteForm";
import { getEnvios99GuideFailure, getSnapshotGuideReference } from "../guideState";
import { PanelNote } from "../PanelParts";
import type { ShippingPanelProps } from "../shippingPanelProps";

/** Decides what the buyer pays once the offer is taken. */
type SalePlace = Pick<ShippingPanelProps, "cartQuoteMode" | "onIncludeShippingInDeclared">;

interface ChosenQuoteProps
  extends SalePlace,
    Pick<
      ShippingPanelProps,
      "order" | "form" | "quoteSnapshot" | "guideSnapshot" | "pendingShippingCharge" | "errorMessage"
    > {
  /** Further choices that belong to the quote. */
  children: ReactNode;
}

/** Shows the chosen offer, its effect on the order's money, and whether its guide was made. */
export function ChosenQuote(props: ChosenQuoteProps) {
  const { order, form, quoteSnapshot, guideSnapshot, pendingShippingCharge, errorMessage } = props;
  // Computed even without a chosen offer, because the recalculation note at the end depends on the
  // summary alone.
  const summary = getEnvios99CollectionSummary(form, quoteSnapshot, order);
  // A pending charge of 0 still shows its note, since it is compared with undefined. The error
  // turns into a warning by exact comparison with `quoteDataChangedMessage`, so that text has to
  // arrive unaltered.
  return (
    <>
      {quoteSnapshot && (
        <p className="font-medium tabular-nums">
          Cotizacion seleccionada: {getQuoteCarrierBrand(quoteSnapshot)?.label} - {getQuoteServiceName(quoteSnapshot)} -{" "}
          {formatMoney(quoteSnapshot.estimatedPrice)}
        </p>
      )}
      {pendingShippingCharge !== undefined && (
        <PanelNote role="status">
          <p className="tabular-nums">
            Envío a cobrar: {formatMoney(pendingShippingCharge)}. Nuevo total del pedido: {formatMoney(order.total)}. Se
            aplicará al guardar la cotización o generar la guía.
          </p>
        </PanelNote>
      )}
      {props.children}
      {quoteSnapshot && summary.appliesCod && summary.shippingChargeAmount > 0 && (
        <CollectionNote summary={summary} explanation={explainCollection(summary, props)} />
      )}
      {guideSnapshot && !isWithoutGuide(guideSnapshot) && <GuideAnswer guide={guideSnapshot} />}
      {errorMessage && (
        <PanelNote tone={errorMessage === quoteDataChangedMessage ? "warning" : "danger"} role="alert">
          <p>{errorMessage}</p>
        </PanelNote>
      )}
      {summary.requiresIncludedShippingRequote && (
        <p className="text-muted text-small">
          Quorvi ajustara el valor declarado/recaudo con recalculos controlados antes de guardar.
        </p>
      )}
    </>
  );
}

/**
 * Shows the goods, the shipping and the current collection as the summary gives them, without
 * adding them up: while the amount is unsettled, the third needn't equal the sum of the other two.
 */
function CollectionNote({ summary, explanation }: { summary: Envios99CollectionSummary; explanation: string }) {
  return (
    <PanelNote title="Contra entrega: valor declarado y envio">
      <AmountLine label="Productos declarados">{formatMoney(summary.baseDeclaredValue)}</AmountLine>
      <AmountLine label="Envio seleccionado">{formatMoney(summary.shippingChargeAmount)}</AmountLine>
      <AmountLine label="Valor declarado/recaudo actual" className="font-semibold">
        {formatMoney(summary.declaredValue)}
      </AmountLine>
      <p className="text-muted">{explanation}</p>
    </PanelNote>
  );
}

/**
 * Picks the first explanation that fits, so the order of the checks matters: the unstable case has
 * to come before the one that promises the collection covers everything.
 */
function explainCollection(
  summary: Envios99CollectionSummary,
  { cartQuoteMode, onIncludeShippingInDeclared }: SalePlace,
): string {
  const isIncluded = summary.shippingChargeMode === includedInCodChargeMode;
  // In a cart the shipping can still be added to what the buyer pays, so the amount comes from
  // `getCartCollection` instead of the current declared value.
  if (!isIncluded && cartQuoteMode && onIncludeShippingInDeclared) {
    return `El comprador pagará ${formatMoney(getCartCollection(summary))} al recibir: productos y envío.`;
  }
  if (isIncluded && !summary.isIncludedStable) {
    return "Al agregar o guardar la cotizacion, Quorvi hara recalculos internos controlados para garantizar que el recaudo cubra productos y envio.";
  }
  // Reached by an included charge only once it is stable.
  if (isIncluded && summary.minimumProductCollectionGuaranteed) {
    return "El recaudo cubre productos y envio. Si 99Envios cambia unos pesos, Quorvi mantiene un margen minimo para no recibir menos por los productos.";
  }
  // Covers what is left: shipping that isn't included, outside the cart case above, and a stable
  // included charge without the guaranteed minimum. The advice names an action, so it is added
  // only when the callback for that action was passed.
  const advice = "; usa Sumar valor de envío si necesitas cambiar el cobro antes de guardar";
  return `Se mantiene el total acordado. La diferencia del envío la asume el comercio${onIncludeShippingInDeclared ? advice : ""}.`;
}

/**
 * Returns true when no guide was registered, as far as is known. Another note above tells that the request failed or
 * that somebody has to check it.
 */
const isWithoutGuide = (guide: Fields) =>
  !getSnapshotGuideReference(guide) &&
  (Boolean(guide.requiresProviderCheck) || getEnvios99GuideFailure(guide) !== null);

function GuideAnswer({ guide }: { guide: Fields }) {
  // A dry run is checked first, because its number would otherwise be announced as a real guide. A
  // real guide whose number is missing or made of zeros reads "referencia pendiente".
  const text = guide.dryRun
    ? `Pre-guia dry-run preparada. Numero mock: ${firstText(guide.guideNumber)}. No existe guia real ni PDF real.`
    : `Guia 99Envios registrada: ${getSnapshotGuideReference(guide) || "referencia pendiente"}. La anulacion debe hacerse manualmente desde el portal.`;
  return (
    <PanelNote tone={guide.dryRun ? "neutral" : "success"} role="status">
      <p>{text}</p>
    </PanelNote>
  );
}
