import { ArrowLeftRight, Banknote, CreditCard, HandCoins, type LucideIcon, Wallet } from "lucide-react";
import { memo } from "react";
import type { AcceptedPayments } from "../storefrontProps";

interface AcceptedPaymentsStripProps extends AcceptedPayments {
  compact?: boolean;
  className?: string;
}

/**
 * The labels also serve as React keys, so they must differ. The list's aria-label in
 * AllPaymentMethods names the same four kinds in its own words and has to be changed along with
 * them.
 */
const METHODS: [label: string, icon: LucideIcon][] = [
  ["Tarjetas", CreditCard],
  ["Transferencias", ArrowLeftRight],
  ["Billeteras", Wallet],
  ["Efectivo", Banknote],
];

/** Shows how buyers can pay, if the store has chosen to show it. */
export const AcceptedPaymentsStrip = memo(function AcceptedPaymentsStrip(props: AcceptedPaymentsStripProps) {
  const { showAllPaymentMethods = false, showCashOnDelivery = false, compact = false, className = "" } = props;
  // Without this return, a store that has chosen neither part would get an empty box with a border
  // and a label for screen readers.
  if (!showAllPaymentMethods && !showCashOnDelivery) return null;
  return (
    <section
      aria-label="Opciones de pago aceptadas"
      data-public-catalog-payment-assurances="true"
      // The layout follows the width of this strip, because it also stands beside a photo, where it has little room.
      className={`@container rounded-card border border-line bg-surface ${compact ? "p-3 text-caption" : "p-4 text-small"} ${className}`}
    >
      <div className={`flex flex-col @xl:flex-row ${compact ? "gap-3" : "gap-4"}`}>
        {showAllPaymentMethods && <AllPaymentMethods compact={compact} />}
        {showAllPaymentMethods && showCashOnDelivery && (
          <span aria-hidden className="h-px shrink-0 bg-line @xl:h-auto @xl:w-px" />
        )}
        {showCashOnDelivery && <CashOnDelivery compact={compact} />}
      </div>
    </section>
  );
});

/**
 * On a wide strip this part and the one for cash on delivery both grow from the same basis, so
 * they share the width evenly. Alone, it takes the whole width.
 */
function AllPaymentMethods({ compact }: { compact: boolean }) {
  return (
    <div data-public-catalog-all-payment-methods="true" className="flex min-w-0 flex-col gap-2 @xl:flex-1">
      <div>
        <p className="text-caption text-muted">Compra como prefieras</p>
        <Heading compact={compact}>Recibimos todos los medios de pago</Heading>
      </div>
      <ul aria-label="Tarjetas, transferencias, billeteras y efectivo" className="flex flex-wrap gap-1.5">
        {METHODS.map(([label, Icon]) => (
          <li key={label} className="inline-flex items-center gap-1.5 rounded-control bg-surface-2 px-2 py-1">
            <Icon size={16} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
            {label}
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * The icon and its dot are decoration and hidden from screen readers, as the heading says the
 * same. The dot's spreading ring moves only for buyers who haven't asked their device for less
 * motion.
 */
function CashOnDelivery({ compact }: { compact: boolean }) {
  return (
    <div data-public-catalog-cash-on-delivery="true" className="flex min-w-0 items-start gap-3 @xl:flex-1">
      <span className="relative grid size-9 shrink-0 place-items-center rounded-control bg-good-ground text-good">
        <HandCoins size={20} strokeWidth={1.8} aria-hidden />
        <span aria-hidden className="absolute -top-0.5 -right-0.5 size-2 rounded-full bg-good">
          <span className="absolute inset-0 rounded-full bg-good motion-safe:animate-ping" />
        </span>
      </span>
      <div className="min-w-0">
        <Heading compact={compact}>Aceptamos pagos contra entrega</Heading>
        <p className="text-muted">
          Paga al momento de recibir tu pedido, cuando esta modalidad esté disponible para tu entrega.
        </p>
      </div>
    </div>
  );
}

function Heading({ compact, children }: { compact: boolean; children: string }) {
  return <h2 className={`font-semibold ${compact ? "text-small" : "text-body"}`}>{children}</h2>;
}
