/*
 * Puts together the screen for a store's carrier accounts and parcels. One hook loads the
 * connectors, and another supplies a single runner that the cards and the shipment list share, so
 * connecting, disconnecting and parcel actions exclude one another. Both are bundled into `desk`,
 * which the action functions receive together with the ids of the store. After an account has
 * changed, they reload the list through it, and the cards are drawn from the new answer.
 */
import { RefreshCw } from "lucide-react";
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { isEnvios99AccountConnected } from "../account/envios99Connection";
import type { ShippingValues } from "../settings/shippingSettings";
import { UnmeasuredNote } from "../settings/UnmeasuredNote";
import { actOnShipment, askToDisconnectProvider, connectProvider } from "./centerActions";
import { useOneAction, useStoreConnectors } from "./centerWork";
import { ProviderCard } from "./ProviderCard";
import { ShipmentList } from "./ShipmentList";

/**
 * The country is demanded on top of the shipping values, because the list of connectors is loaded
 * for it.
 */
type ShippingCenterProps = SettingsSectionProps<ShippingValues & { countryCode: string }>;

/** Shows the store's accounts with all carriers, and its latest parcels. */
export default function ShippingCenter(props: ShippingCenterProps) {
  const { values, store, shipping, showNotification } = props;
  // This is a new object on each render. It causes no reload, because `useStoreConnectors` depends
  // on the three ids in it and not on the object.
  const scope = { ownerUid: shipping.ownerUid, storeId: store.id, profileId: shipping.profileId };
  // The list loads again when the country changes, just as it does for another owner, store or
  // profile.
  const list = useStoreConnectors(scope, values.countryCode, showNotification);
  // `runningKey` is empty while nothing runs. Otherwise it joins action and id: "connect:envia"
  // marks just the card of "envia" as connecting, but disables the buttons of all shipments. The
  // keys compared below must be spelled as the action functions build them.
  const { runningKey, run } = useOneAction(showNotification);
  // The own fields come after the spread, so they win over props of the same name.
  const desk = { ...props, scope, run, onAccountsChanged: list.refresh };
  return (
    <>
      <CenterHeader isLoading={list.isLoading} onRefresh={list.refresh} />
      <DefaultOrigin {...props} />
      {isEnvios99AccountConnected(store.shipping99Connection) && (
        <UnmeasuredNote products={props.goods.products} onOpen={props.goods.onOpenUnmeasured} />
      )}
      <SettingsBlock
        title={`Proveedores disponibles en ${values.countryCode}`}
        text="Quorvi muestra únicamente las operaciones que cada integración declara y tiene habilitadas."
      >
        <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,17rem),1fr))] gap-3 empty:hidden">
          {list.connectors.map((connector) => (
            <ProviderCard
              key={connector.id}
              connector={connector}
              isConnecting={runningKey === `connect:${connector.id}`}
              isDisconnecting={runningKey === `disconnect:${connector.id}`}
              onConnect={(apiKey) => connectProvider(desk, connector, apiKey)}
              onDisconnect={() => askToDisconnectProvider(desk, connector)}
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
      <ShipmentList
        orders={shipping.orders}
        isBusy={runningKey !== ""}
        onAction={(action, shipment) => actOnShipment(desk, action, shipment)}
      />
    </>
  );
}

/**
 * The button is disabled during a load, but a changed account can still start a second one. The
 * hook then keeps the answer to the newest request.
 */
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
  // A store may have no origin yet, and `toFields` lets the fields be read all the same. The city
  // in the settings values comes first, then the origin's, then the store's own: without the
  // first, an origin in Cali wins over a store in Bogotá.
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
