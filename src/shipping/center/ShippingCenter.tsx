import { RefreshCw } from "lucide-react";
import { SettingsBlock } from "../../admin/settings/SettingsFields";
import type { SettingsSectionProps } from "../../admin/settings/settingsSection";
import { shippingCenterClient } from "../../core/backend/backendClients";
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { openWindowInAdvance } from "../../ui/openInNewWindow";
import type { ShippingValues } from "../settings/shippingSettings";
import { useOneAction, useStoreConnectors } from "./centerWork";
import { ProviderCard } from "./ProviderCard";
import type { RecentShipment } from "./recentShipments";
import { type ShipmentAction, ShipmentList } from "./ShipmentList";
import type { StoreConnector } from "./storeConnectors";

type ShippingCenterProps = SettingsSectionProps<ShippingValues & { countryCode: string }>;

/** The store's accounts with all carriers, and the parcels that it gave them last. */
export default function ShippingCenter(props: ShippingCenterProps) {
  const { values, store, shipping, showNotification, setConfirmDialog } = props;
  const { countryCode } = values;
  const scope = { ownerUid: shipping.ownerUid, storeId: store.id, profileId: shipping.profileId };
  const { refresh, ...list } = useStoreConnectors(scope, countryCode, showNotification);
  const { runningKey, run } = useOneAction(showNotification);

  const connect = ({ id, displayName }: StoreConnector, typedKey: string) => {
    const apiKey = typedKey.trim();
    if (!apiKey) {
      showNotification("Ingresa la API key entregada por el proveedor.", "error");
      return false;
    }
    return run(`connect:${id}`, async () => {
      await shippingCenterClient.connectProvider(id, { ...scope, credentials: { apiKey } });
      showNotification(`${displayName} quedó conectado.`);
      void refresh();
    });
  };
  const disconnect = async ({ id, displayName }: StoreConnector) => {
    // Other pages show this account too.
    if (id === "99envios") await shipping.onDisconnectEnvios99Account();
    else {
      await shippingCenterClient.disconnectProvider(id, scope);
      showNotification(`${displayName} fue desconectado.`);
    }
    void refresh();
  };
  const askToDisconnect = (connector: StoreConnector) =>
    setConfirmDialog({
      title: "Desconectar proveedor",
      msg: `¿Desconectar ${connector.displayName}? Las guías existentes conservarán su historial.`,
      action: () => run(`disconnect:${connector.id}`, () => disconnect(connector)),
    });

  const actOnShipment = (action: ShipmentAction, { order, shipping: parcel }: RecentShipment) => {
    const provider = parcel.providerId || "99envios";
    const payload = { ...scope, shipmentId: parcel.shipmentId, orderId: order.id };
    const act = () =>
      run(`${action}:${parcel.shipmentId}`, async () => {
        if (action === "label") return openLabel(provider, payload);
        await (action === "track" ? shippingCenterClient.track : shippingCenterClient.cancelShipment)(
          provider,
          payload,
        );
        showNotification("Envío actualizado.");
        void shipping.onRefreshOrders();
      });
    if (action !== "cancel") return act();
    setConfirmDialog({
      title: "Cancelar guía",
      msg: "¿Cancelar esta guía? El proveedor puede no devolver el costo del envío.",
      cancelText: "Volver",
      action: act,
    });
  };
  const openLabel = async (provider: string, payload: object) => {
    const showInWindow = openWindowInAdvance();
    const answer = await shippingCenterClient.getLabel(provider, payload).catch((error) => {
      showInWindow("");
      throw error;
    });
    showInWindow(firstText(toFields(toFields(answer).label).downloadUrl));
    showNotification("Etiqueta preparada.");
  };

  return (
    <>
      <CenterHeader isLoading={list.isLoading} onRefresh={refresh} />
      <DefaultOrigin {...props} />
      <SettingsBlock
        title={`Proveedores disponibles en ${countryCode}`}
        text="Quorvi muestra únicamente las operaciones que cada integración declara y tiene habilitadas."
      >
        <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,17rem),1fr))] gap-3 empty:hidden">
          {list.connectors.map((connector) => (
            <ProviderCard
              key={connector.id}
              connector={connector}
              isConnecting={runningKey === `connect:${connector.id}`}
              isDisconnecting={runningKey === `disconnect:${connector.id}`}
              onConnect={async (apiKey) => connect(connector, apiKey)}
              onDisconnect={() => askToDisconnect(connector)}
            />
          ))}
        </ul>
        {!list.connectors.length && (
          <p role="status" className="py-4 text-center text-muted">
            {list.isLoading
              ? "Cargando proveedores..."
              : list.error || "No hay conectores publicados para este país todavía."}
          </p>
        )}
      </SettingsBlock>
      <ShipmentList orders={shipping.orders} isBusy={runningKey !== ""} onAction={actOnShipment} />
    </>
  );
}

function CenterHeader({ isLoading, onRefresh }: { isLoading: boolean; onRefresh: () => void }) {
  return (
    <header className="flex flex-wrap items-start justify-between gap-3">
      <div className="min-w-0 flex-1 basis-72">
        <p className="text-muted text-small">Quorvi Envíos</p>
        <h3 className="font-semibold text-title">Centro logístico global</h3>
        <p className="mt-1 text-muted text-small">
          Conecta tus propias cuentas, compara servicios y conserva toda la operación del pedido en Quorvi.
        </p>
      </div>
      <QuorviSecondaryButton icon={RefreshCw} disabled={isLoading} onClick={() => onRefresh()}>
        {isLoading ? "Actualizando…" : "Actualizar"}
      </QuorviSecondaryButton>
    </header>
  );
}

function DefaultOrigin({ values, store }: ShippingCenterProps) {
  const origin = toFields(store.shippingOrigin);
  return (
    <SettingsBlock title="Origen predeterminado">
      <div>
        <p className="font-medium">{firstText(origin.name, store.name) || "Sin nombre de bodega"}</p>
        <p>
          {firstText(values.shippingOriginCity, origin.city, store.city) || "Completa ciudad y dirección en Carrito"}
        </p>
        <p className="mt-1 text-muted text-small">
          País: {values.countryCode} · Las direcciones se normalizan en servidor antes de cotizar.
        </p>
      </div>
    </SettingsBlock>
  );
}
