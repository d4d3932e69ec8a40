/*
 * Lists the offers of one quote result as cards and explains in notes what is missing from the
 * list. The offers are first ranked by the preferred carrier and then filtered, and each card gets
 * the same request to work out its figures. The choice isn't kept here: it comes in as an id and
 * leaves through the actions.
 */
import { useMemo } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { firstText, toText } from "../../core/rules/text";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { rankQuotesByPreferredCarrier } from "../quotes/preferredCarrier";
import { type Envios99QuoteResult, listCredibleOffers } from "../quotes/quoteOptions";
import { type OfferActions, OfferCard } from "./OfferCard";
import { describePackage, getOfferFigures } from "./offerFigures";
import { PanelNote } from "./PanelParts";

interface QuoteOptionCardsProps extends OfferActions {
  result: Envios99QuoteResult;
  /** The id of the chosen offer. Empty until somebody chooses one. */
  selectedQuoteId: string;
  preferredCarrierKey?: string;
}

/** Shows the carriers' prices for the parcel, to compare and choose from. */
export function QuoteOptionCards({
  result,
  selectedQuoteId,
  preferredCarrierKey = "",
  ...actions
}: QuoteOptionCardsProps) {
  // Ranked anew only when the quotes or the preferred carrier change, not when another offer is
  // chosen.
  const offers = useMemo(
    () => rankQuotesByPreferredCarrier(result.quotes, preferredCarrierKey),
    [result.quotes, preferredCarrierKey],
  );
  const shown = listCredibleOffers(offers);
  // Both lists come from the same ranked offers, so the difference is the number held back: three
  // offers with two shown give 1.
  const hiddenCount = offers.length - shown.length;
  const request = toFields(result.request);
  // The declared value in the header comes from the chosen offer, else from the first card, else
  // from the first hidden offer. The last step keeps the value visible even when every offer is
  // held back. With no offers at all it is 0 and the badge is left out.
  const reference = shown.find(({ id }) => id === selectedQuoteId) ?? shown[0] ?? offers[0];
  const declaredValue = reference ? getOfferFigures(reference, request).declaredValue : 0;
  // The notes can add up. A single offer that is held back gives both the count of 1 and the
  // explanation below, while an empty list gives neither. The result's own message and note appear
  // in any case.
  return (
    <div className="flex min-w-0 flex-col gap-3">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="font-semibold">{result.dryRun ? "Cotizacion simulada" : "Cotizacion recibida"}</h3>
          <p className="text-muted text-small tabular-nums">
            {firstText(result.provider, "99Envios")} - {describePackage(request) || "Paquete sin resumen"}
          </p>
        </div>
        {declaredValue > 0 && (
          <QuorviStatusBadge className="shrink-0 font-semibold tabular-nums">
            <span className="sr-only">Valor declarado</span>
            {formatMoney(declaredValue)}
          </QuorviStatusBadge>
        )}
      </div>
      {hiddenCount > 0 && (
        <PanelNote tone="warning">
          Quorvi oculto {hiddenCount} cotizacion(es) en $0 porque no parecen corresponder a un beneficio general de
          99Envios.
        </PanelNote>
      )}
      {shown.length > 0 && (
        <ul className="grid gap-3 sm:grid-cols-2">
          {shown.map((offer) => (
            <OfferCard
              key={offer.id}
              offer={offer}
              request={request}
              isChosen={offer.id === selectedQuoteId}
              actions={actions}
            />
          ))}
        </ul>
      )}
      {offers.length > 0 && !shown.length && (
        <PanelNote tone="warning">
          99Envios devolvio una sola tarifa en $0. Quorvi la oculta hasta que haya varias tarifas en cero o una tarifa
          valida mayor a cero.
        </PanelNote>
      )}
      {Boolean(result.message) && <PanelNote>{toText(result.message)}</PanelNote>}
      {Boolean(result.note) && <PanelNote tone="warning">{toText(result.note)}</PanelNote>}
    </div>
  );
}
