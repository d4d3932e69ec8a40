/*
 * Shows the state of a store's WhatsApp connection and lets its owner connect, check, configure,
 * test and disconnect it. One call of `useWhatsappNotifications` supplies the state and the
 * actions, and its result is passed whole to the cards and dialogs. The connection's status
 * decides which cards appear. Cards start an action or open a dialog, the hook's `busy` and
 * `dialog` change, and the panel renders again. Because `busy` is shared, an action begun in one
 * card disables the action buttons of the others.
 */
import { BadgeCheck, CircleAlert, Link, ListChecks, RefreshCw, Send, ShieldCheck, Unplug } from "lucide-react";
import { type ReactNode, useEffect } from "react";
import { describeMissingService } from "../../core/rules/outsideServices";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { ShowNotification } from "../../ui/feedback/notification";
import { FormDialog } from "../../ui/modal/FormDialog";
import { Tiles } from "../../ui/Tiles";
import { loadMetaSdk } from "./metaSdk";
import {
  type WhatsappEvent,
  whatsappDeliveryStatusLabels,
  whatsappRestaurantEvents,
  whatsappRetryableStatuses,
  whatsappStoreEvents,
} from "./notificationEvents";
import { TemplatesDialog } from "./TemplatesDialog";
import { TestDialog } from "./TestDialog";
import { useWhatsappNotifications, type WhatsappNotifications } from "./useWhatsappNotifications";
import type { WhatsappNotificationsClient } from "./whatsappClient";
import type { WhatsappConnection, WhatsappNotificationRecord } from "./whatsappRecords";

interface WhatsappNotificationsPanelProps {
  /**
   * While this is false nothing is mounted, so the hook doesn't run and its state isn't kept.
   */
  active: boolean;
  client: WhatsappNotificationsClient;
  ownerUid: string;
  storeId: string;
  showNotification: ShowNotification;
  /**
   * Changes the wording and the list of events; the connection and the actions work the same way.
   */
  restaurantMode?: boolean;
}

/** Manages notices to the store's customers, which are sent from its own WhatsApp number. */
export function WhatsappNotificationsPanel({ active, ...panel }: WhatsappNotificationsPanelProps) {
  const { ownerUid, storeId } = panel;
  // The key, such as "ana/s1", makes React build a new `OpenPanel` when the owner or the store
  // changes. Without it, the status and unsaved edits of one store would still be held while
  // another is shown.
  return active && storeId ? <OpenPanel key={`${ownerUid}/${storeId}`} {...panel} /> : null;
}

function OpenPanel({
  client,
  ownerUid,
  storeId,
  showNotification,
  restaurantMode = false,
}: Omit<WhatsappNotificationsPanelProps, "active">) {
  const notifications = useWhatsappNotifications({ client, place: { ownerUid, storeId }, showNotification });
  // `dialog` holds one name at a time, so no two dialogs are open together. The templates dialog
  // is mounted only while it is open, but the test dialog is always rendered and hides itself,
  // because it keeps what was typed.
  const { status, busy, errorText, dialog, closeDialog, lastNotice } = notifications;
  // The same list goes to the cards and dialogs, so their labels and counts agree.
  const events = restaurantMode ? whatsappRestaurantEvents : whatsappStoreEvents;
  // There is no status before the first answer, and an answer may lack a connection. Both cases
  // leave `connection` undefined.
  const { connection } = status ?? {};
  // Only "connected" gives access to the preferences. With "action_required" the connection card
  // still appears, so that the person can verify or disconnect, and any other status leads to the
  // card for connecting. That card also shows beside the error message when the first reading has
  // failed and `busy` is no longer "loading".
  const isConnected = connection?.status === "connected";
  const title = `Notificaciones para ${restaurantMode ? "comensales" : "clientes"} a través de WhatsApp`;
  return (
    <section
      aria-label={title}
      data-whatsapp-notifications-panel="true"
      className="flex min-w-0 flex-col gap-3 rounded-card border border-line bg-surface p-4"
    >
      <header className="flex items-start justify-between gap-3">
        <div>
          <h3 className="font-semibold">{title}</h3>
          <p className="mt-1 text-muted text-small">
            Permite enviar notificaciones de pedidos y cambios de estado mediante la cuenta de WhatsApp Business de la
            tienda, con su propia marca y facturación de Meta.
          </p>
        </div>
        {busy === "loading" && <QuorviLoadingSpinner size={20} />}
      </header>
      {errorText && (
        <p role="alert" className="flex items-start gap-2 rounded-control bg-bad-ground p-3 text-bad">
          <CircleAlert size={18} aria-hidden className="mt-px shrink-0" />
          <span className="min-w-0">
            {errorText}{" "}
            <button type="button" onClick={notifications.loadAgain} className="-my-3 py-3 font-semibold underline">
              Reintentar
            </button>
          </span>
        </p>
      )}
      {isConnected || connection?.status === "action_required" ? (
        <ConnectionCard notifications={notifications} connection={connection} />
      ) : (
        // Before the first answer it isn't known whether there is a connection.
        (status || busy !== "loading") && <ConnectCard notifications={notifications} restaurantMode={restaurantMode} />
      )}
      {isConnected && <PreferencesCard notifications={notifications} events={events} restaurantMode={restaurantMode} />}
      {lastNotice && <LastNotice notifications={notifications} notice={lastNotice} events={events} />}
      {dialog === "templates" && <TemplatesDialog notifications={notifications} events={events} />}
      <TestDialog notifications={notifications} events={events} />
      {dialog === "disconnect" && (
        <FormDialog
          title="Desconectar cuenta de Meta"
          cancelLabel="Conservar conexión"
          submitLabel="Confirmar desconexión"
          isDangerous
          isSaving={busy === "disconnect"}
          onClose={closeDialog}
          onSubmit={notifications.disconnect}
        >
          <p>
            Quorvi solicitará a Meta quitar la suscripción de webhooks. Sólo después de la confirmación eliminará el
            token cifrado y detendrá los envíos de esta tienda.
          </p>
        </FormDialog>
      )}
    </section>
  );
}

interface CardProps {
  /**
   * The result of the single hook call in `OpenPanel`. A card that called the hook itself would
   * have its own `busy` and its own unsaved edits.
   */
  notifications: WhatsappNotifications;
}

const Card = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-col gap-3 rounded-control border border-line p-3">{children}</div>
);

/**
 * The buttons stretch to fill the row on narrow screens and keep their natural width from the `sm`
 * breakpoint on.
 */
const Actions = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap gap-2 *:grow sm:*:grow-0">{children}</div>
);

function ConnectCard({ notifications, restaurantMode }: CardProps & { restaurantMode: boolean }) {
  // The button depends on `busy` alone. Where the signup isn't available it can still be pressed,
  // and the person is then told why it doesn't work.
  const { status, busy, connect } = notifications;
  // `available` stays undefined until the cloud has answered. The text for a missing service
  // therefore needs an explicit false, while loading the script needs a true value.
  const { available, appId = "" } = status?.embeddedSignup ?? {};
  // Loads the script in advance, because browsers only open Meta's window directly after a press.
  useEffect(() => {
    // A failure is ignored here because nobody has pressed anything yet. `loadMetaSdk` removes a
    // script that failed, so `runWhatsappEmbeddedSignup` can load it afresh and report its own
    // error. The effect depends on two plain values, so a new status object with the same values
    // doesn't start it again.
    if (available) loadMetaSdk(appId).catch(() => {});
  }, [available, appId]);
  return (
    <Card>
      <div>
        <h4 className="font-medium">Conecta la cuenta de {restaurantMode ? "este restaurante" : "esta tienda"}</h4>
        <p className="mt-1 text-muted text-small">
          {available === false
            ? describeMissingService("whatsapp")
            : "Meta abrirá su flujo seguro. Quorvi nunca recibe la contraseña del comercio."}
        </p>
      </div>
      <Actions>
        <QuorviPrimaryButton icon={Link} disabled={busy !== ""} loading={busy === "connect"} onClick={connect}>
          Conectar con Meta
        </QuorviPrimaryButton>
      </Actions>
    </Card>
  );
}

function ConnectionCard({ notifications, connection }: CardProps & { connection: WhatsappConnection }) {
  // `openDialog("disconnect")` only asks for confirmation. The disconnecting itself starts from
  // the form in `OpenPanel`.
  const { busy, verify, openDialog } = notifications;
  const { status, displayName, verifiedName, maskedPhone, qualityRating, tokenVerified, webhookSubscribed } =
    connection;
  // All three must hold. A connected number whose webhooks aren't subscribed, or whose
  // `tokenVerified` is missing, gets the warning badge, and "action_required" gets it whatever the
  // two flags say.
  const isVerified = status === "connected" && tokenVerified && webhookSubscribed;
  return (
    <Card>
      <div className="flex flex-wrap items-start justify-between gap-2">
        <div className="min-w-0">
          <h4 className="wrap-anywhere font-medium">{displayName || verifiedName || "Cuenta conectada"}</h4>
          <p className="mt-1 text-muted text-small">
            {maskedPhone || "Número protegido"} · Calidad: {qualityRating || "sin dato"}
          </p>
        </div>
        <QuorviStatusBadge tone={isVerified ? "success" : "warning"} icon={isVerified ? ShieldCheck : CircleAlert}>
          {isVerified ? "Token y webhooks verificados" : "La conexión necesita revisión"}
        </QuorviStatusBadge>
      </div>
      <Actions>
        <QuorviSecondaryButton icon={RefreshCw} disabled={busy !== ""} loading={busy === "verify"} onClick={verify}>
          Verificar
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          icon={Unplug}
          disabled={busy !== ""}
          onClick={() => openDialog("disconnect")}
          className="text-bad!"
        >
          Desconectar
        </QuorviSecondaryButton>
      </Actions>
    </Card>
  );
}

interface PreferencesCardProps extends CardProps {
  events: readonly WhatsappEvent[];
  restaurantMode: boolean;
}

function PreferencesCard({ notifications, events, restaurantMode }: PreferencesCardProps) {
  // `changeEnabled` and `save` are separate steps: the switch changes the preferences held here,
  // and `hasUnsavedPreferences` keeps the reminder visible until they are saved. The switch is
  // locked only during a save, so that the value being sent can't be changed halfway, and it stays
  // usable during other actions.
  const { preferences, hasUnsavedPreferences, busy, changeEnabled, openTemplates, save, openDialog } = notifications;
  const { enabled, enabledEvents, templates, limits } = preferences;
  // Starts from the offered events and not from the keys of `enabledEvents`. A restaurant with
  // `order_paid` and `custom_order_status_changed` switched on thus gets a count of 1, because the
  // second isn't offered there.
  const chosenEvents = events.filter(({ id }) => enabledEvents[id]);
  // Zero has its own warning and is tested first, since `unsaid` is then empty too and would name
  // nothing. Neither warning shows while sending is paused.
  const eventCount = chosenEvents.length;
  // An event without a template entry and one whose entry has no name are treated alike. With
  // `order_created` on and no templates, this gives "Pedido recibido", which the warning names.
  const unsaid = chosenEvents.filter(({ id }) => !templates[id]?.name).map(({ label }) => label);
  return (
    <Card>
      <QuorviSwitch
        label="Envíos automáticos"
        description={`Sólo con consentimiento comprobable del ${restaurantMode ? "comensal" : "cliente"}.`}
        checked={enabled}
        disabled={busy === "save"}
        onChange={({ target }) => changeEnabled(target.checked)}
      />
      <Actions>
        <QuorviSecondaryButton
          icon={ListChecks}
          disabled={busy !== ""}
          loading={busy === "templates"}
          onClick={openTemplates}
        >
          {`Plantillas (${eventCount})`}
        </QuorviSecondaryButton>
      </Actions>
      <Tiles
        tiles={[
          ["Estado", enabled ? "Activo" : "Pausado"],
          ["Eventos", `${eventCount} configurados`],
          ["Límite diario", limits.perDay.toLocaleString("es-CO")],
        ]}
      />
      {enabled && (eventCount === 0 || unsaid.length > 0) && (
        <p className="rounded-control bg-warn-ground p-3 text-warn">
          {eventCount === 0
            ? "Todavía no sale ningún aviso: elige en Plantillas de qué se enteran."
            : `Sin plantilla no sale ningún aviso de: ${unsaid.join(", ")}.`}
        </p>
      )}
      {hasUnsavedPreferences && (
        <p role="status" data-quorvi-update-block="true" className="rounded-control bg-warn-ground p-3 text-warn">
          Este cambio todavía no rige: toca Guardar estado.
        </p>
      )}
      <Actions>
        <QuorviPrimaryButton disabled={busy !== ""} loading={busy === "save"} onClick={save}>
          Guardar estado
        </QuorviPrimaryButton>
        <QuorviSecondaryButton icon={Send} disabled={busy !== ""} onClick={() => openDialog("test")}>
          Enviar prueba
        </QuorviSecondaryButton>
      </Actions>
    </Card>
  );
}

interface LastNoticeProps extends CardProps {
  /**
   * The first of the recent notices in the status, so the card appears only when there is at least
   * one.
   */
  notice: WhatsappNotificationRecord;
  events: readonly WhatsappEvent[];
}

/**
 * "sent" is left out, because it means that Meta has the notice and not that the customer's
 * telephone does. Such a notice gets no badge.
 */
const ARRIVED = ["delivered", "read"];

function LastNotice({ notifications, notice, events }: LastNoticeProps) {
  // `busy` becomes `retry:` and the notice's id, for example "retry:n1", so the button spins only
  // for its own notice while any other action merely disables it.
  const { busy, retry } = notifications;
  // `attempts` may be missing, in which case 0 is shown, and the line for `problem` appears only
  // when there is a text.
  const { id, eventType, status, attempts, problem } = notice;
  // Only the statuses "failed", "rate_limited" and "queue_failed" offer the button. A notice that
  // is still on its way or has arrived can't be sent twice from here, and neither can one with an
  // unknown status.
  const mayRetry = whatsappRetryableStatuses.includes(status);
  // Takes the label from the offered list, so `order_shipped` reads "Pedido en camino" for a
  // restaurant. An event outside the list, such as an older notice of
  // `custom_order_status_changed` there, falls back to its id instead of leaving a gap.
  const event = events.find((one) => one.id === eventType)?.label ?? eventType;
  return (
    <Card>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <div className="min-w-0">
          <h4 className="text-muted text-small">Último envío</h4>
          <p className="flex items-center gap-1.5 font-medium">
            {ARRIVED.includes(status) && <BadgeCheck size={16} aria-hidden className="shrink-0 text-good" />}
            {event} · {whatsappDeliveryStatusLabels[status] ?? status}
          </p>
          <p className="text-muted text-small tabular-nums">Intentos: {attempts || 0}</p>
          {problem && <p className="mt-1 text-small text-warn">{problem}</p>}
        </div>
        {mayRetry && (
          <QuorviSecondaryButton
            icon={RefreshCw}
            disabled={busy !== ""}
            loading={busy === `retry:${id}`}
            onClick={() => retry(id)}
          >
            Reintentar
          </QuorviSecondaryButton>
        )}
      </div>
    </Card>
  );
}
