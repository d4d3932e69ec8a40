/*
 * Shows one gateway with its connection, the actions on it and its surcharge. What can be done
 * follows from getGatewayState, which is asked again on each render, so a new overview changes the
 * buttons without any copy to keep in step. An unlinked gateway gets a connect button, and a
 * linked one gets the actions on its connection. The operations share one busyKey, so while one
 * runs the buttons for the others are disabled. Surcharge edits go to changeAdjustment instead of
 * through run.
 */
import { type ReactNode, useState } from "react";
import { describeMissingService } from "../../core/rules/outsideServices";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { CredentialsDialog } from "./CredentialsDialog";
import { type GatewayState, getGatewayState } from "./paymentOverview";
import { type CatalogPaymentConnection, type CatalogPaymentProvider, takesSurcharge } from "./paymentProviders";
import { SurchargeFields } from "./SurchargeFields";
import type { PaymentSettings } from "./usePaymentSettings";

interface GatewayDialogProps {
  provider: CatalogPaymentProvider;
  payments: PaymentSettings;
  /**
   * Only changes wording here and in the parts below. The actions and the conditions for them stay
   * the same.
   */
  restaurantMode: boolean;
  /** Leaves the page for Mercado Pago's own one. */
  onMercadoPagoConnect: () => void;
  onClose: () => void;
}

export function GatewayDialog(props: GatewayDialogProps) {
  const { provider, payments, restaurantMode, onMercadoPagoConnect, onClose } = props;
  const { id, label, description, restaurantDescription, compatibilityNote } = provider;
  const { overview, settings, changeAdjustment, canManage, busyKey } = payments;
  // Stays false for Mercado Pago, whose button calls onMercadoPagoConnect instead: it has no
  // credential fields to fill in.
  const [isConnecting, setConnecting] = useState(false);
  const gateway = getGatewayState(overview, id);
  const { connection, isLinkReady, isLinked } = gateway;
  // Bold is the only gateway with a restaurantDescription, so the others fall back to description
  // in restaurant mode too. Once a connection has a displayName, that is shown in place of either
  // text.
  const about = (restaurantMode && restaurantDescription) || description;
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={`Configurar ${label}`}
      mobileFull
      backLayerId="catalog-payments:provider"
      backLayerLabel="Configurar pasarela"
      bodyClassName="flex flex-col gap-4"
    >
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <p className="font-medium">{connection?.displayName || about}</p>
          <p className="text-muted text-small">{compatibilityNote}</p>
        </div>
        <GatewayBadge gateway={gateway} />
      </div>
      {id === "mercadopago" ? (
        <MercadoPagoNote gateway={gateway} restaurantMode={restaurantMode} />
      ) : (
        !isLinkReady && <Note>{describeMissingService("gateways")}</Note>
      )}
      {isLinked && connection ? (
        <ConnectionActions connection={connection} gateway={gateway} payments={payments} />
      ) : (
        <QuorviPrimaryButton
          loading={busyKey === `connect-${id}`}
          disabled={!canManage || busyKey !== "" || !isLinkReady}
          onClick={() => (id === "mercadopago" ? onMercadoPagoConnect() : setConnecting(true))}
        >
          Conectar {label}
        </QuorviPrimaryButton>
      )}
      <SurchargeFields
        adjustment={settings.adjustments[id] ?? {}}
        onChange={(adjustment) => changeAdjustment(id, adjustment)}
        restaurantMode={restaurantMode}
        disabled={!canManage || !takesSurcharge(id)}
      />
      {isConnecting && (
        <CredentialsDialog provider={provider} payments={payments} onClose={() => setConnecting(false)} />
      )}
    </QuorviModal>
  );
}

/**
 * Has an entry for each label of GatewayState. The literal types let strict type checking reject a
 * label that is added there without a tone here.
 */
const TONES = { Habilitado: "success", Vinculado: "info", Inactivo: "neutral", Preparado: "neutral" } as const;

export function GatewayBadge({ gateway: { label } }: { gateway: GatewayState }) {
  return <QuorviStatusBadge label={label} tone={TONES[label]} className="shrink-0" />;
}

const Note = ({ children }: { children: ReactNode }) => (
  <p className="rounded-control bg-surface-2 px-3 py-2 text-small">{children}</p>
);

/**
 * Explains what Mercado Pago can't do yet. If linking and charging are both ready, nothing is
 * shown. If only linking is ready, the note says that payments start later. If linking isn't
 * ready, the second text appears, whatever the state of charging.
 */
function MercadoPagoNote({ gateway, restaurantMode }: { gateway: GatewayState; restaurantMode: boolean }) {
  const { isLinkReady, isChargeReady } = gateway;
  if (isLinkReady && isChargeReady) return null;
  const target = restaurantMode ? "este restaurante" : "esta tienda";
  return (
    <Note>
      {isLinkReady
        ? `Ya puedes vincular la cuenta de ${target}. Los cobros empiezan cuando Quorvi los active.`
        : "Todavía no se puede vincular una cuenta de Mercado Pago. El botón se activa en cuanto se pueda."}
    </Note>
  );
}

interface ConnectionActionsProps {
  /**
   * The same connection as in gateway, passed separately because the caller has already checked
   * that it exists.
   */
  connection: CatalogPaymentConnection;
  gateway: GatewayState;
  payments: PaymentSettings;
}

/**
 * Describes the buttons as data and draws them in one loop. Each key joins the operation and the
 * connection's id, and is both handed to run and compared with busyKey, so only the pressed button
 * shows progress while the others are disabled.
 */
function ConnectionActions({ connection, gateway, payments }: ConnectionActionsProps) {
  const { id, enabled, isDefault } = connection;
  const { isLinkReady, isChargeReady } = gateway;
  const { run, client, place, canManage, busyKey } = payments;
  const request = { ...place, connectionId: id };
  const actions = [
    {
      key: `test-${id}`,
      label: "Probar",
      done: "Conexion verificada.",
      isBlocked: !isLinkReady,
      // Wrapped in a function, like the other actions, so that the client is called when run
      // decides and not while rendering.
      act: () => client.testConnection(request),
    },
    {
      key: `enabled-${id}`,
      label: enabled ? "Pausar" : "Habilitar",
      isBlocked: !isChargeReady && !enabled,
      done: enabled ? "Pasarela pausada." : "Pasarela habilitada.",
      // Sends the opposite of the current state. If charging isn't ready, an enabled connection
      // can still be paused, but a paused one can't be enabled.
      act: () => client.setEnabled({ ...request, enabled: !enabled }),
    },
    {
      key: `default-${id}`,
      label: isDefault ? "Principal" : "Predeterminar",
      done: "Pasarela predeterminada actualizada.",
      isBlocked: !isChargeReady || !enabled || isDefault,
      // Needs an enabled connection, with charging ready, that isn't the default yet. For the
      // default one the disabled button serves as a sign of its status.
      act: () => client.setDefault(request),
    },
    {
      key: `disconnect-${id}`,
      label: "Desconectar",
      done: "Pasarela desconectada.",
      isBlocked: false,
      // Doesn't depend on the gateway's readiness, so a store can unlink its account even while
      // linking or charging is unavailable. The right to manage is still required.
      act: () => client.disconnect(request),
    },
  ];
  return (
    <div className="grid grid-cols-2 gap-2">
      {actions.map(({ key, label, done, isBlocked, act }) => (
        <QuorviSecondaryButton
          key={key}
          loading={busyKey === key}
          disabled={!canManage || busyKey !== "" || isBlocked}
          onClick={() => run(key, act, done)}
        >
          {label}
        </QuorviSecondaryButton>
      ))}
    </div>
  );
}
