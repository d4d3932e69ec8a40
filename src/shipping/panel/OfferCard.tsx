/*
 * Draws one carrier's offer as a card with its price, the store's gain and a button that chooses
 * it. The figures are worked out once from the offer and the quote request, then shared by the
 * amounts and the control that adds shipping to what the buyer pays. Whether the carrier collects
 * money decides the label of the first amount and whether the gain and that control appear. The
 * card keeps no state: each press reports the offer's id to the page, which passes new props.
 */
import { Check } from "lucide-react";
import { useId } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import { getContrastTextColor } from "../../core/rules/colours";
import { formatMoney } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { type CarrierBrand, getCarrierBrand } from "../carrierBrands";
import type { Envios99QuoteOption } from "../quotes/quoteOptions";
import { getOfferFigures, isShippingIncludedInOption, listPriceParts, type OfferFigures } from "./offerFigures";

export interface OfferActions {
  /** True while the page is working. The cards take no input then. */
  busy?: boolean;
  onSelectQuote: (quoteId: string) => void;
  /**
   * Without this handler no card shows the control for included shipping.
   */
  onIncludeShippingInDeclared?: (quoteId: string) => void;
  /**
   * Without this handler an included shipping can't be taken out again: the button is disabled and
   * only states that it is included.
   */
  onDisableShippingInDeclared?: (quoteId: string) => void;
  /**
   * The offer whose change is running. It counts only while includeShippingBusy is true.
   */
  includeShippingQuoteId?: string;
  includeShippingBusy?: boolean;
}

interface OfferCardProps {
  offer: Envios99QuoteOption;
  request: Fields;
  isChosen: boolean;
  actions: OfferActions;
}

/** Shows the price of one carrier, and what it leaves to the store. A press anywhere on the card chooses it. */
export function OfferCard({ offer, request, isChosen, actions }: OfferCardProps) {
  // Gives each card its own ids, so that the button's accessible name can join its text with the
  // carrier and service of the same card. Otherwise every button in the list would just be called
  // "Seleccionar".
  const id = useId();
  const brand = getCarrierBrand(offer.carrierName);
  const isCollected = Boolean(request.AplicaContrapago);
  const figures = getOfferFigures(offer, request);
  // The chosen card has a coloured ground, so its secondary text changes from muted to the full
  // ink colour.
  const writing = isChosen ? "text-ink" : "text-muted";
  // The list item has to stay positioned: the button's ::after stretches over its nearest
  // positioned ancestor, which makes the whole card pressable. Positioning an element between the
  // two would shrink that area.
  return (
    <li
      className={`relative flex min-w-0 flex-col gap-2 rounded-card border p-3 ${isChosen ? "border-good bg-good-ground" : "border-line bg-surface hover:border-ink"}`}
    >
      <div className="flex items-center gap-3">
        <CarrierMark brand={brand} />
        <div id={`${id}-name`} className="min-w-0 flex-1">
          <p className="truncate font-semibold">{brand.label}</p>
          <p className={`truncate text-small ${writing}`}>{offer.serviceName || "Servicio 99Envios"}</p>
        </div>
        <UseBadge offer={offer} />
      </div>
      <OfferAmounts figures={figures} isCollected={isCollected} writing={writing} />
      {isCollected && actions.onIncludeShippingInDeclared && (
        <IncludedShipping offer={offer} figures={figures} actions={actions} />
      )}
      <PriceParts offer={offer} writing={writing} />
      <div className="mt-auto flex items-center justify-between gap-3">
        <p className={`min-w-0 text-small ${writing}`}>
          {firstText(offer.estimatedDelivery, "Tiempo por confirmar")}
          {Boolean(offer.effectiveness) && (
            <span className="block tabular-nums">Efectividad {firstText(offer.effectiveness)}%</span>
          )}
        </p>
        <button
          type="button"
          id={`${id}-choose`}
          aria-labelledby={`${id}-choose ${id}-name`}
          aria-pressed={isChosen}
          disabled={actions.busy}
          onClick={() => actions.onSelectQuote(offer.id)}
          className={`inline-flex min-h-8 shrink-0 items-center gap-1.5 rounded-full border px-3 font-medium text-small outline-none after:absolute after:inset-0 after:rounded-card after:outline-ink after:outline-offset-2 focus-visible:after:outline-2 ${isChosen ? "border-good text-good" : "border-line"}`}
        >
          {isChosen && <Check size={15} strokeWidth={2.2} aria-hidden />}
          {isChosen ? "Seleccionada" : "Seleccionar"}
        </button>
      </div>
    </li>
  );
}

/**
 * Shows the logo, or the first three letters of the name on the carrier's colour when there is
 * none: "Envia" becomes "ENV".
 */
function CarrierMark({ brand: { label, logoUrl, accent } }: { brand: CarrierBrand }) {
  const look = "size-10 shrink-0 rounded-control";
  if (logoUrl) {
    return (
      <img
        src={logoUrl}
        alt={`Logo ${label}`}
        loading="lazy"
        referrerPolicy="no-referrer"
        className={`${look} object-contain`}
      />
    );
  }
  // Hidden from screen readers, because the full name stands right beside it.
  return (
    <span
      aria-hidden
      style={{ backgroundColor: accent, color: getContrastTextColor(accent) }}
      className={`${look} grid place-items-center font-bold text-caption`}
    >
      {label.slice(0, 3).toUpperCase()}
    </span>
  );
}

/**
 * Ranks other than 1 and 2 have no text, so they get no badge.
 */
const USES: Readonly<Record<number, string>> = { 1: "Ultima usada", 2: "Anterior usada" };

function UseBadge({ offer: { preferredCarrierRank, recentCarrierRank } }: { offer: Envios99QuoteOption }) {
  // The store's preference wins over recent use, but only at rank 1. An offer with preferred rank
  // 2 and recent rank 1 shows "Ultima usada". A missing recent rank becomes NaN, which finds no
  // text.
  const use = preferredCarrierRank === 1 ? "Preferida de tienda" : USES[Number(recentCarrierRank)];
  return use ? <QuorviStatusBadge label={use} className="shrink-0" /> : null;
}

interface OfferAmountsProps {
  figures: OfferFigures;
  isCollected: boolean;
  writing: string;
}

/**
 * The minus sign is written here and not taken from the price, so the price has to arrive as a
 * positive amount. When nothing is collected, the first amount is only the declared value and no
 * gain is shown.
 */
function OfferAmounts({ figures: { declaredValue, price, gain }, isCollected, writing }: OfferAmountsProps) {
  return (
    <div>
      <AmountLine label={isCollected ? "Valor a recibir" : "Valor declarado"} className={writing}>
        {formatMoney(declaredValue)}
      </AmountLine>
      <AmountLine label={<span className={writing}>Costo del envio</span>} className="text-bad">
        <b className="font-semibold">-{formatMoney(price)}</b>
      </AmountLine>
      {isCollected && (
        <AmountLine label={<span className={writing}>Tu ganancia</span>} className="text-good">
          <b className="font-semibold">{formatMoney(gain)}</b>
        </AmountLine>
      )}
    </div>
  );
}

interface IncludedShippingProps {
  offer: Envios99QuoteOption;
  figures: OfferFigures;
  actions: OfferActions;
}

/** Chooses whether the buyer also pays the shipping on delivery. */
function IncludedShipping({ offer, figures, actions }: IncludedShippingProps) {
  const { busy, includeShippingBusy, includeShippingQuoteId } = actions;
  const { onIncludeShippingInDeclared, onDisableShippingInDeclared } = actions;
  // Only the offer being changed shows the loading state. The buttons of the other offers are
  // disabled meanwhile, so two changes can't be started at once.
  const isRunning = Boolean(includeShippingBusy) && includeShippingQuoteId === offer.id;
  const isIncluded = isShippingIncludedInOption(offer);
  const includedLabel = onDisableShippingInDeclared ? "Quitar envio del pedido" : "Envío incluido";
  const label = isIncluded ? includedLabel : "Sumar valor de envío";
  // Undefined when shipping is included and the page gave no handler to remove it. The button is
  // disabled then, and its label reads as a statement instead of an action.
  const change = isIncluded ? onDisableShippingInDeclared : onIncludeShippingInDeclared;
  return (
    // Lies above the area that makes the whole card pressable.
    <div className="relative z-1 flex flex-col gap-1.5">
      <QuorviSecondaryButton
        loading={isRunning}
        disabled={busy || includeShippingBusy || !change}
        onClick={() => change?.(offer.id)}
      >
        {isRunning ? "Ajustando recaudo..." : label}
      </QuorviSecondaryButton>
      {isIncluded && (
        <p className="text-small tabular-nums">
          Recaudo final: {formatMoney(figures.declaredValue)}. El envio quedo incluido sobre{" "}
          {formatMoney(figures.baseDeclaredValue)} en productos.
        </p>
      )}
    </div>
  );
}

function PriceParts({ offer, writing }: { offer: Envios99QuoteOption; writing: string }) {
  const parts = listPriceParts(offer);
  // An empty list would still take up a gap in the card's column.
  if (!parts.length) return null;
  // The label serves as the key, so the parts of one offer need different labels.
  return (
    <ul className={`flex flex-wrap gap-x-3 text-caption tabular-nums ${writing}`}>
      {parts.map(({ label, amount }) => (
        <li key={label}>
          {label}: {formatMoney(amount)}
        </li>
      ))}
    </ul>
  );
}
