/*
 * Opens the shipping panel for one parcel in a chosen state, from not quoted to a failed guide.
 * Each example holds the props that make its state, and a wrapper adds the form, the quote result
 * and the chosen offer, as an app around the panel would. Quotes come from a fixed list, but
 * requests and snapshots are built by the same functions that the app's sources export. Quoting,
 * choosing an offer and including the shipping all pass through one function, which keeps result
 * and snapshot in step.
 */
import { useState } from "react";
import type { Fields } from "../src/core/rules/cloudValues";
import { ShippingPanel } from "../src/shipping/panel/ShippingPanel";
import type { ShippingPanelProps } from "../src/shipping/panel/shippingPanelProps";
import { buildEnvios99QuoteForm } from "../src/shipping/quotes/quoteForm";
import type { Envios99QuoteResult } from "../src/shipping/quotes/quoteOptions";
import { buildEnvios99QuoteRequest } from "../src/shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot } from "../src/shipping/quotes/quoteSnapshot";
import type { ShippingOrder } from "../src/shipping/quotes/shippingOrder";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviModal } from "../src/ui/modal/QuorviModal";
import { Section } from "./Section";

const WAREHOUSE = {
  address: "Calle 10 # 5-20, bodega 3",
  city: "CALI",
  department: "VALLE DEL CAUCA",
  code: "76001000",
  label: "CALI - VALLE DEL CAUCA",
};

/**
 * The amounts must add up: 4 × 27,900 + 27,900 = 139,500. The mug has no weight or measurements,
 * so the parcel also contains an item whose size is unknown.
 */
const ORDER: ShippingOrder = {
  id: "pedido",
  storeId: "store",
  orderNumber: "QV-182",
  paymentMethod: "Contra entrega",
  customerSnapshot: {
    name: "María Fernanda Rodríguez",
    phone: "3001234567",
    address: "Carrera 43A # 1-50, torre 2, apto 1204",
    neighborhood: "El Poblado",
    city: "Medellín",
    department: "Antioquia",
  },
  items: [
    {
      id: "cafe",
      name: "Café de origen 500 g",
      price: 27_900,
      quantity: 4,
      shippingWeightKg: 0.55,
      shippingLengthCm: 20,
      shippingWidthCm: 12,
      shippingHeightCm: 8,
    },
    { id: "taza", name: "Taza", price: 27_900, quantity: 1 },
  ],
  subtotal: 139_500,
  total: 139_500,
};

/**
 * Where a breakdown is given, its parts add up to the price: 9,100 + 3,600 + 1,600 = 14,300 for
 * the first. The last two lack a delivery time and a breakdown, and the last has a price of 0, so
 * the panel also gets incomplete offers. Ids must stay distinct, since offers are selected by id.
 */
const OFFERS = [
  {
    id: "1",
    carrierName: "TCC",
    serviceName: "Mensajería",
    estimatedPrice: 14_300,
    estimatedDelivery: "2 a 3 días hábiles",
    effectiveness: 91,
    priceBreakdown: { freight: 9_100, cashOnDelivery: 3_600, returnInsurance: 1_600 },
  },
  {
    id: "2",
    carrierName: "interrapidisimo",
    serviceName: "Estándar",
    estimatedPrice: 12_900,
    estimatedDelivery: "3 a 5 días hábiles",
    effectiveness: 84,
    priceBreakdown: { freight: 8_200, cashOnDelivery: 3_100, returnInsurance: 1_600 },
  },
  { id: "3", carrierName: "Coordinadora", serviceName: "Terrestre", estimatedPrice: 16_750, effectiveness: 95 },
  { id: "4", carrierName: "Domicilios del Valle y Antioquia", serviceName: "", estimatedPrice: 0 },
];

/**
 * Any panel prop can be set by an example. The three fields declared here steer the wrapper and
 * are taken out before the rest reaches the panel.
 */
interface Example extends Partial<ShippingPanelProps> {
  name: string;
  isQuoted?: boolean;
  isIncluded?: boolean;
}

const GUIDE = { provider: "99envios", carrierName: "TCC", serviceName: "Mensajería", estimatedPrice: 14_300 };

/**
 * Names serve as React keys and must be distinct. The included example has a pending charge of
 * 12,900, the price of the second offer, which is the one that starts out as included; these two
 * have to change together.
 */
const EXAMPLES: readonly Example[] = [
  { name: "Sin cotizar" },
  { name: "Con ofertas", isQuoted: true },
  { name: "Envío incluido", isQuoted: true, isIncluded: true, pendingShippingCharge: 12_900 },
  {
    name: "Desde el carrito",
    isQuoted: true,
    cartQuoteMode: true,
    order: { ...ORDER, id: "cart-preview", total: 45_000 },
  },
  { name: "Con guía", readOnlyGuide: true, order: shipped({ status: "guide_created", guideNumber: "240012345678" }) },
  {
    name: "Guía fallida",
    isQuoted: true,
    errorMessage: "No pudimos conectar con 99Envios en este momento. Revisa tu conexion o intenta de nuevo.",
    order: shipped({
      status: "failed",
      statusLabel: "Guia rechazada",
      lastErrorSanitized: { status: 422, code: "telefono", message: "El teléfono no es válido.", canRetry: false },
    }),
  },
  { name: "Guía en proceso", order: shipped({ status: "queued", guideJobId: "1" }) },
  { name: "Sin elegir", isQuoted: true, quoteSnapshot: null },
  { name: "Guía sin confirmar", order: shipped({ statusLabel: "Guia sin confirmar", requiresProviderCheck: true }) },
  { name: "Bloqueado", locked: true },
  { name: "Esperando", busy: true },
];

/**
 * The shipment is spread after the guide's defaults, so a state can add or replace fields. The
 * shared order is copied and not changed.
 */
function shipped(shipment: Fields): ShippingOrder {
  return { ...ORDER, shipping: { envios99: { ...GUIDE, ...shipment } } };
}

/** A parcel in each state of its order. Nothing is really sent, and the offers are always the same. */
export function ShippingPanels() {
  // Undefined means closed. The parcel is rendered only while an example is set, so closing the
  // dialog discards its form and quotes, and the next opening starts afresh.
  const [example, setExample] = useState<Example>();
  return (
    <Section title="Envíos">
      <div className="flex flex-wrap gap-2">
        {EXAMPLES.map((choice) => (
          <QuorviSecondaryButton key={choice.name} onClick={() => setExample(choice)}>
            {choice.name}
          </QuorviSecondaryButton>
        ))}
      </div>
      <QuorviModal
        isOpen={example !== undefined}
        onClose={() => setExample(undefined)}
        title="Cotizar envío"
        maxWidth="sm:max-w-3xl"
        mobileFull
      >
        {example && <QuotedParcel example={example} onClose={() => setExample(undefined)} />}
      </QuorviModal>
    </Section>
  );
}

function QuotedParcel({ example, onClose }: { example: Example; onClose: () => void }) {
  // Takes the wrapper's own fields out of the example, with the name discarded, so that only real
  // panel props remain in the rest. An example without an order gets the shared one.
  const { name: _, isQuoted = false, isIncluded = false, order = ORDER, ...given } = example;
  const [form, setForm] = useState(() => buildEnvios99QuoteForm(order, WAREHOUSE));
  // Builds the request from the current form, so edits made before quoting count. At most one
  // offer gets its shipping included; an id that matches no offer leaves the whole list as it is.
  const answer = (includedId: string): Envios99QuoteResult => {
    const request = buildEnvios99QuoteRequest(order, form);
    const quotes = OFFERS.map((offer) => (offer.id === includedId ? includeShipping(offer, request) : offer));
    return { provider: "99Envios", realRequest: true, dryRun: false, request, quotes };
  };
  // Takes the result as an argument instead of reading the state, because a result that was just
  // set is not visible until the next render.
  const choose = (quoteResult: Envios99QuoteResult, selectedQuoteId: string) =>
    buildEnvios99QuoteSnapshot({
      order,
      quoteInput: buildEnvios99QuoteRequest(order, form),
      quoteResult,
      selectedQuoteId,
    });
  // Has to come before the snapshot, whose initializer reads this result. A quoted example begins
  // with the second offer chosen, while pressing the quote button later chooses the first.
  const [result, setResult] = useState(() => (isQuoted ? answer(isIncluded ? "2" : "") : null));
  const [quoteSnapshot, setQuoteSnapshot] = useState<Fields | null>(() => result && choose(result, "2"));
  // Sets both states in one go. A snapshot made from an older result could hold a price or
  // declared value that the shown offers no longer have.
  const show = (next: Envios99QuoteResult, id: string) => {
    setResult(next);
    setQuoteSnapshot(choose(next, id));
  };
  // The example's props are spread last and win over the state. In "Sin elegir" the snapshot
  // therefore stays null even after an offer is picked, and "Bloqueado" replaces the locked value
  // given here.
  return (
    <ShippingPanel
      locked={false}
      form={form}
      result={result}
      quoteSnapshot={quoteSnapshot}
      order={order}
      preferredCarrierKey="tcc"
      onChange={(field, value) => setForm((before) => ({ ...before, [field]: value }))}
      onQuote={() => show(answer(""), "1")}
      onSelectQuote={(id) => result && show(result, id)}
      onSaveQuote={onClose}
      onPrepareGuide={onClose}
      onMarkGuideExternal={onClose}
      onPrintGuide={onClose}
      onClosePanel={onClose}
      onClearQuote={() => {
        // The snapshot has to go along with the result, or a chosen offer would remain without a
        // list that contains it.
        setResult(null);
        setQuoteSnapshot(null);
      }}
      onIncludeShippingInDeclared={(id) => show(answer(id), id)}
      onDisableShippingInDeclared={(id) => show(answer(""), id)}
      {...given}
    />
  );
}

/**
 * Adds the price of the shipping to the declared value and keeps the base beside it. With a base
 * of 139,500, the second offer gives 139,500 + 12,900 = 152,400. The offer is copied, so the
 * shared list still has the plain version when the inclusion is turned off.
 */
function includeShipping(offer: (typeof OFFERS)[number], { baseDeclaredValue }: { baseDeclaredValue: number }) {
  return {
    ...offer,
    shippingChargeMode: "included_in_cod",
    baseDeclaredValue,
    declaredValue: baseDeclaredValue + offer.estimatedPrice,
  };
}
