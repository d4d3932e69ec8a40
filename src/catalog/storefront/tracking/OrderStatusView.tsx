/*
 * Lays out one order for its buyer as a column inside CatalogContactsDialog. The exported view
 * derives the chat link, the refund reason and the paid amount once, then lets the order's own
 * fields decide which sections appear: notices about money first, then progress, delivery and
 * goods. Asking for a new state and going back to the gateway are left to the caller, through
 * callbacks that only the pending payment notice uses.
 */
import { CircleCheck, Clock } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { formatMoney } from "../../../core/rules/money";
import { describeUnits } from "../../../goods/stock/productWeightPricing";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import { WhatsAppLogoIcon } from "../../../ui/feedback/WhatsAppLogoIcon";
import type { CatalogContact } from "../../storeContacts";
import { CatalogContactsDialog } from "../CatalogContactsDialog";
import { ConfirmTransferButton, TransferDetails } from "../checkout/outcomes/TransferDetails";
import { useOpenTransfer } from "../checkout/outcomes/useOpenTransfer";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import { SocialLinks } from "../SocialLinks";
import type { SocialLink } from "../storefrontProps";
import { OrderStatusChip } from "./OrderStatusChip";
import {
  buildOrderStatusWhatsAppMessage,
  buildOrderStatusWhatsAppUrl,
  findRefundReason,
  formatTrackingDate,
  getOrderName,
} from "./orderTexts";
import type { TrackedOrder } from "./trackedOrder";

export interface CatalogOrderStatusViewProps {
  order: TrackedOrder;
  /**
   * Switches the wording, as from "Orden" to "Pedido", and is also handed to the transfer
   * instructions. False when left out.
   */
  restaurantMode?: boolean;
  /** The address of the store's chat. Empty without one. */
  whatsappBase: string;
  /**
   * These go to the surrounding contacts dialog. The chat link is built from whatsappBase instead.
   */
  contactPhones: readonly CatalogContact[];
  /** The store's pages in social networks, for buyers who can't write to its chat. */
  socialLinks?: readonly SocialLink[];
  /**
   * Reached only through the button for a pending gateway payment, and only if the order has
   * canRefreshPaymentStatus.
   */
  onRefresh: () => void;
  /** Opens the gateway's page again, for an order that isn't paid yet. */
  onReturnToGateway?: (order: TrackedOrder) => void;
  /**
   * While true, the button back to the gateway is disabled and the refresh button shows that it is
   * loading.
   */
  refreshing: boolean;
}

/** Shows everything that a buyer may know about an order, and how to ask the store about it. */
export function CatalogOrderStatusView(props: CatalogOrderStatusViewProps) {
  const { order, restaurantMode = false, whatsappBase, contactPhones, socialLinks = [] } = props;
  // An order without this field counts as 0. The amount also decides where the chat link goes: at
  // 0 it closes the view, and above 0 it moves into the PaidInVain notice, so it never appears
  // twice.
  const { paidAmount = 0 } = order;
  // An empty reason hides the refund notice.
  const refundReason = findRefundReason(order);
  const statusUrl = buildOrderStatusWhatsAppUrl(whatsappBase, order);
  // Without an address this stays falsy, so nothing is drawn in its place and PaidInVain can turn
  // to the social links.
  const chat = statusUrl && <StoreChat address={statusUrl} />;
  // The notices at the top have separate conditions and don't exclude each other: an order with
  // both a pending gateway payment and a transfer would show both. PendingPayment gets the props
  // as they came, without the defaults set above.
  return (
    <CatalogContactsDialog
      contacts={contactPhones}
      contactUrl={statusUrl}
      contactMessage={buildOrderStatusWhatsAppMessage(order)}
      preferProvidedMessage
      className="flex flex-col gap-5"
    >
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h2 className="flex flex-wrap gap-x-1.5 font-semibold text-title">
          {restaurantMode ? "Pedido" : "Orden"}
          <CopyableOrderNumber value={getOrderName(order)} />
        </h2>
        <OrderStatusChip order={order} />
      </div>
      {refundReason && <RefundNotice reason={refundReason} />}
      {paidAmount > 0 && <PaidInVain amount={paidAmount} chat={chat} socialLinks={socialLinks} />}
      {order.paymentState === "pending_gateway" && <PendingPayment {...props} />}
      {order.transfer && <OpenTransfer transfer={order.transfer} page={{ restaurantMode, whatsappBase }} />}
      <Progress timeline={order.timeline} />
      {order.deliveryMode === "shipping" && <Delivery order={order} restaurantMode={restaurantMode} />}
      <OrderedGoods order={order} restaurantMode={restaurantMode} />
      {paidAmount === 0 && chat}
    </CatalogContactsDialog>
  );
}

/**
 * The caller must check that the address isn't empty, because this draws the link in any case.
 */
function StoreChat({ address }: { address: string }) {
  return (
    <a
      href={address}
      target="_blank"
      rel="noopener noreferrer"
      className="inline-flex min-h-11 items-center justify-center gap-2 rounded-control border border-line bg-surface px-2 py-2 font-semibold text-ink hover:border-ink"
    >
      <WhatsAppLogoIcon size={22} />
      Contactar a la tienda por WhatsApp
    </a>
  );
}

interface PaidInVainProps {
  amount: number;
  /**
   * The finished link to the store's chat, or a falsy value if there is none.
   */
  chat: ReactNode;
  socialLinks: readonly SocialLink[];
}

/**
 * Shown for an order that was paid and then cancelled by the store. Only the buyer knows whether they got the money
 * back.
 */
function PaidInVain({ amount, chat, socialLinks }: PaidInVainProps) {
  // The request to write is shown only if there is a way to do so. With no chat and no social
  // links, the buyer is told to visit the store or wait for its call. Social links are drawn only
  // when the chat is missing, and their wrapper hides itself if it ends up empty, so that it
  // leaves no gap.
  const canWrite = Boolean(chat) || socialLinks.length > 0;
  return (
    <div className="flex flex-col gap-3 rounded-card bg-warn-ground px-4 py-3 text-warn">
      <p className="font-semibold">
        Pagaste {formatMoney(amount)}.{" "}
        {canWrite ? "Escríbele a la tienda por tu dinero." : "Ve a la tienda por tu dinero, o espera su llamada."}
      </p>
      {chat || (
        <div className="flex flex-wrap empty:hidden">
          <SocialLinks links={socialLinks} />
        </div>
      )}
    </div>
  );
}

/**
 * The promise that the money comes back is fixed text, shown with whatever reason is given. Render
 * this only for an order that has a refund reason.
 */
function RefundNotice({ reason }: { reason: string }) {
  return (
    <div className="rounded-card bg-bad-ground px-4 py-3 text-bad">
      <p className="font-semibold">{reason}</p>
      <p>Tu dinero sera devuelto a tu medio de pago. Segun tu banco, la devolucion puede tardar hasta 30 dias.</p>
    </div>
  );
}

/** Shows the same instructions as after ordering, because buyers often close that page before they have paid. */
function OpenTransfer({ transfer: received, page }: ComponentProps<typeof TransferDetails>) {
  // The details and the confirm button both get the hook's transfer, not the received one, so that
  // they work from the same value.
  const transfer = useOpenTransfer(received);
  return (
    <section aria-label="Cómo pagar" className="flex flex-col gap-4">
      <TransferDetails transfer={transfer} page={page} />
      <ConfirmTransferButton transfer={transfer} page={page} />
    </section>
  );
}

function PendingPayment({ order, onRefresh, onReturnToGateway, refreshing }: CatalogOrderStatusViewProps) {
  // Going back needs both a session and a handler. With an empty sessionId, the button and the
  // advice not to pay again disappear together, while the refresh button has its own condition.
  // TypeScript carries the check for undefined through this constant, so the click handler needs
  // no second one.
  const canReturn = order.sessionId !== "" && onReturnToGateway !== undefined;
  return (
    <div role="status" className="flex flex-col items-start gap-3 rounded-card bg-warn-ground px-4 py-3 text-warn">
      <div>
        <p className="font-semibold">Pendiente de confirmación de la pasarela</p>
        <p>El pedido se confirmará únicamente cuando la pasarela reporte el pago como exitoso.</p>
        {canReturn && <p>Si ya pagaste, no pagues de nuevo: espera un momento y actualiza el estado.</p>}
      </div>
      <div className="flex flex-wrap gap-2">
        {canReturn && (
          <QuorviPrimaryButton
            onClick={() => onReturnToGateway(order)}
            disabled={refreshing}
            style={storefrontAccentButtonStyle}
          >
            Volver a la pasarela
          </QuorviPrimaryButton>
        )}
        {order.canRefreshPaymentStatus && (
          <QuorviSecondaryButton onClick={onRefresh} loading={refreshing}>
            Actualizar estado
          </QuorviSecondaryButton>
        )}
      </div>
    </div>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-2">
      <h3 className="font-semibold">{title}</h3>
      {children}
    </section>
  );
}

/**
 * The icon depends on complete alone, while current takes precedence in the text style. A step
 * that is current but not complete has a clock and a bold label, a complete one that isn't current
 * has a check and plain text, and one that is neither has a clock and muted text. The date is left
 * out for steps without changedAt.
 */
function Progress({ timeline }: Pick<TrackedOrder, "timeline">) {
  return (
    <Section title="Progreso">
      <ol className="flex flex-col gap-3">
        {timeline.map(({ id, label, complete, current, changedAt }) => (
          <li key={id} aria-current={current ? "step" : undefined} className="flex gap-3">
            {complete ? (
              <CircleCheck size={20} aria-label="Listo" className="shrink-0 text-good" />
            ) : (
              <Clock size={20} aria-label="Pendiente" className="shrink-0 text-muted" />
            )}
            <span className={`min-w-0 ${current ? "font-semibold" : complete ? "" : "text-muted"}`}>
              {label}
              {changedAt && (
                <span className="block font-normal text-muted text-small">{formatTrackingDate(changedAt)}</span>
              )}
            </span>
          </li>
        ))}
      </ol>
    </Section>
  );
}

/**
 * The mode is required here, so its default is settled once, in CatalogOrderStatusView.
 */
interface OrderPartProps {
  order: TrackedOrder;
  restaurantMode: boolean;
}

/**
 * Used only for orders with the delivery mode "shipping". Each part appears only if its field is
 * filled, and the carrier only together with a guide number, so the section can consist of its
 * title alone.
 */
function Delivery({ order, restaurantMode }: OrderPartProps) {
  const { address, addressProtected, guideNumber, carrierName } = order;
  const deed = restaurantMode ? "el pedido" : "la compra";
  return (
    <Section title={restaurantMode ? "Domicilio" : "Envio"}>
      {address && <p>{address}</p>}
      {guideNumber && (
        <div className="rounded-card border border-line px-4 py-3">
          <p className="text-muted text-small">Numero de guia</p>
          <p className="select-all font-semibold tabular-nums">{guideNumber}</p>
          {carrierName && <p className="text-muted">{carrierName}</p>}
        </div>
      )}
      {addressProtected && (
        <p className="text-muted">{`La direccion completa solo se muestra en el dispositivo donde se hizo ${deed}.`}</p>
      )}
    </Section>
  );
}

/**
 * An item with a unit has its quantity worded by describeUnits. Without a unit, 3 becomes "3 x",
 * and a quantity of 0 or none becomes "1 x". The total is the order's own figure and isn't added
 * up from the lines.
 */
function OrderedGoods({ order, restaurantMode }: OrderPartProps) {
  return (
    <Section title={restaurantMode ? "Platos y bebidas" : "Productos"}>
      <ul className="divide-y divide-line rounded-card border border-line">
        {order.items.map((item, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two lines can be of one product, and none ever moves
          <li key={place} className="flex items-start justify-between gap-3 px-4 py-3">
            <span className="min-w-0">
              <span className="block font-medium">{item.name || (restaurantMode ? "Plato o bebida" : "Producto")}</span>
              <span className="block text-muted text-small">{describeChoice(item, restaurantMode)}</span>
            </span>
            <span className="whitespace-nowrap tabular-nums">
              {item.unit ? describeUnits(item.quantity, item.unit) : `${item.quantity || 1} x`}
            </span>
          </li>
        ))}
        <li className="flex justify-between gap-3 px-4 py-3 font-semibold">
          <span>Total</span>
          <span className="tabular-nums">{formatMoney(order.total)}</span>
        </li>
      </ul>
    </Section>
  );
}

function describeChoice({ variantName, addonNames }: TrackedOrder["items"][number], isRestaurant: boolean): string {
  // Empty parts are dropped before joining, so no separator is left dangling. "Grande" with
  // "Queso" and "Tocineta" gives "Grande | Queso, Tocineta", and without a variant just "Queso,
  // Tocineta". An empty list of additions joins to an empty string and is dropped too.
  const choice = [variantName, addonNames.join(", ")].filter(Boolean).join(" | ");
  // With neither a variant nor additions, the line says so instead of staying blank.
  return choice || (isRestaurant ? "Sin adiciones" : "Presentacion base");
}
