/*
 * Draws one section of a cart receipt as a card: the store's name as a watermark, the customer,
 * the items and the totals. The amounts arrive calculated in the section and are only formatted
 * here, while the store's name and logo come from the settings. Whatever is passed as children
 * goes below the totals.
 */
import { type ReactNode, useState } from "react";
import { formatMoney, formatPercent } from "../../core/rules/money";
import { getShippingLineLabel } from "../../sales/receipts/shippingLineLabel";
import { AmountLine } from "../../ui/AmountLine";
import { ResponsiveNumber } from "../../ui/feedback/ResponsiveNumber";
import type { CartReceiptItem, CartReceiptSection } from "../receipt/cartReceipt";
import { usePosShell } from "../state/PosSaleProvider";

/** A proposal as the customer gets it, in the store's name. */
export function QuotationCard({ section, children }: { section: CartReceiptSection; children?: ReactNode }) {
  const storeName = usePosShell(({ settings }) => settings.storeName);
  // `isolate` gives the card its own stacking context. Without it the watermark's negative z-index
  // could put it behind the background of an element around the card. `overflow-hidden` cuts off
  // what the rotated name would push past the edge.
  return (
    <article className="relative isolate flex flex-col gap-3 overflow-hidden rounded-card border border-line p-4">
      <span
        aria-hidden
        className="absolute inset-0 -z-10 grid -rotate-22 select-none place-items-center text-center font-bold text-amount opacity-10"
      >
        {storeName}
      </span>
      {section.title && <h3 className="font-semibold text-bad">{section.title}</h3>}
      <header className="flex items-start justify-between gap-4">
        <div className="min-w-0">
          <p className="text-muted text-small">{section.partyLabel}</p>
          <p className="font-semibold text-input">{section.customerName}</p>
          <p className="text-muted text-small tabular-nums">{section.dateText}</p>
        </div>
        <StoreLogo />
      </header>
      <ul className="flex flex-col gap-2 border-line border-y py-3">
        {section.items.map((item) => (
          <ItemRow key={item.id} item={item} />
        ))}
      </ul>
      <Totals section={section} />
      {children}
    </article>
  );
}

function StoreLogo() {
  const logo = usePosShell(({ settings }) => settings.storeLogo);
  // Keeps the address that failed, not just a yes or no. If "a.png" fails and the settings then
  // change to "b.png", the two differ and the new logo gets its try without any reset.
  const [failedLogo, setFailedLogo] = useState("");
  // Covers a store without a logo as well, so the header never shows a broken image.
  if (!logo || logo === failedLogo) return null;
  return (
    <img
      src={logo}
      alt="Logo"
      onError={() => setFailedLogo(logo)}
      className="size-14 shrink-0 rounded-control object-contain"
    />
  );
}

/**
 * The amount is the whole line's, not one unit's. The selection rows below it show their values as
 * they come, without formatting them as money.
 */
function ItemRow({ item }: { item: CartReceiptItem }) {
  return (
    <li>
      <AmountLine label={`${item.quantityLabel} ${item.name}`} className="font-medium">
        {formatMoney(item.lineTotal)}
      </AmountLine>
      {item.weightUnitDetail && <p className="text-muted text-small">{item.weightUnitDetail}</p>}
      {item.selectionRows.map(({ key, label, value }) => (
        <AmountLine key={key} label={label} className="text-muted text-small">
          {value}
        </AmountLine>
      ))}
    </li>
  );
}

/**
 * The total is taken from the section and not added up from the rows, so a new kind of charge
 * needs a row here and has to be in `section.total` already.
 */
function Totals({ section }: { section: CartReceiptSection }) {
  const { discountAmount, extraProfitAmount, shippingTotal, shippingCarrierName, cardSurchargeAmount } = section;
  // The detailed label is used only when a carrier is named; otherwise the plain word has to do.
  const shippingLabel = shippingCarrierName ? getShippingLineLabel(section) : "Envío";
  // Subtotal, payment method and total are always there, the other rows only above zero. With a
  // discount of 50 and no extra, shipping or surcharge, one row stands between the payment method
  // and the total. The discount is a positive amount, and its minus sign is written here.
  return (
    <dl className="flex flex-col gap-1 tabular-nums">
      <Row label="Subtotal">{formatMoney(section.subtotal)}</Row>
      <Row label="Método de pago">{section.paymentMethod}</Row>
      {discountAmount > 0 && (
        <Row label={`Descuento ${formatPercent(section.discountPercent)}`}>-{formatMoney(discountAmount)}</Row>
      )}
      {extraProfitAmount > 0 && <Row label="Extra">+{formatMoney(extraProfitAmount)}</Row>}
      {shippingTotal > 0 && <Row label={shippingLabel}>{formatMoney(shippingTotal)}</Row>}
      {cardSurchargeAmount > 0 && <Row label="Recargo tarjeta">{formatMoney(cardSurchargeAmount)}</Row>}
      <div className="flex items-baseline justify-between gap-3 font-bold">
        <dt>Total</dt>
        <dd className="min-w-0 flex-1 text-title">
          <ResponsiveNumber align="right">{formatMoney(section.total)}</ResponsiveNumber>
        </dd>
      </div>
    </dl>
  );
}

/**
 * A long label may shrink and wrap, but the value stays on one line, so an amount is never broken
 * in two.
 */
function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex justify-between gap-3">
      <dt className="min-w-0 text-muted">{label}</dt>
      <dd className="whitespace-nowrap">{children}</dd>
    </div>
  );
}
