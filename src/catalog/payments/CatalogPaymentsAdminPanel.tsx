/*
 * Shows how buyers can pay in a store's catalog and lets those who may manage payments change it.
 * One hook holds the loading state, the settings and the operations, and the blocks below read
 * from that object and report back through its change function. Until a first load succeeds, there
 * is only a loading screen or an error with a retry button. Gateways and bank transfers open in
 * dialogs, whose open state is kept in the store's panel. Connecting Mercado Pago has its own
 * hook, since it can leave the page.
 */
import { CircleCheck } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { openMercadoPagoAuthorization } from "../../core/backend/checkoutLaunchers";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { StoreGoods } from "../../store-settings/settingsSection";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { WarningNote } from "../../ui/feedback/WarningNote";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { CarrierPriorities } from "./CarrierPriorities";
import { GatewayBadge, GatewayDialog } from "./GatewayDialog";
import { getGatewayState, hasReadyPayment } from "./paymentOverview";
import { catalogPaymentProviders, findPaymentProvider, type GatewayId } from "./paymentProviders";
import { TransferMethodsDialog } from "./transferMethods/TransferMethodsDialog";
import { type PaymentSettings, type PaymentSettingsSource, usePaymentSettings } from "./usePaymentSettings";

interface CatalogPaymentsAdminPanelProps extends PaymentSettingsSource {
  /**
   * Changes most of the wording, and leaves out the WhatsApp switch and the carriers.
   */
  restaurantMode: boolean;
  /** True when carriers know from where to fetch a parcel. */
  hasWarehouse: boolean;
  goods: StoreGoods;
  /** True when any section has unsaved settings, which would be lost if the page were left. */
  hasUnsavedSettings: boolean;
  /** Saves all sections. Returns false if something is still unsaved. */
  saveSettings: () => Promise<boolean>;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

/**
 * The settings of how buyers pay in the catalog. Each store gets a new panel, so that no answer from the cloud reaches
 * another store.
 */
export function CatalogPaymentsAdminPanel(props: CatalogPaymentsAdminPanelProps) {
  // React throws away the panel and its state when the key changes, for instance from ana/s1 to
  // ana/s2. The owner is part of the key, so a change of account also starts afresh even if the
  // store's id stays the same.
  return <StorePaymentsPanel key={`${props.ownerUid}/${props.storeId}`} {...props} />;
}

function StorePaymentsPanel(props: CatalogPaymentsAdminPanelProps) {
  const { active, restaurantMode, hasWarehouse } = props;
  const payments = usePaymentSettings(props);
  const connectMercadoPago = useMercadoPagoConnection(props, payments);
  const [openGateway, setOpenGateway] = useState<GatewayId>();
  const [areTransfersOpen, setTransfersOpen] = useState(false);
  const { loadState, error, load } = payments;
  // Has to stay below the hooks, which React needs to run in the same order on each render. While
  // the panel is inactive it draws nothing but stays mounted, so an open dialog and unsaved
  // switches are there again when it comes back.
  if (!active) return null;
  // Covers a load that left nothing to show. When a reload fails after the settings were already
  // there, the state stays ready and the error appears above the switches instead, so that unsaved
  // changes aren't hidden.
  if (loadState === "error") {
    return (
      <div role="alert" className="flex flex-col items-center gap-4 p-6 text-center">
        <p className="text-bad">{error}</p>
        <QuorviSecondaryButton onClick={() => load()}>Reintentar</QuorviSecondaryButton>
      </div>
    );
  }
  if (loadState !== "ready") return <ScreenLoading label="Comprobando metodos de pago..." />;
  // Undefined while no gateway is open, which also keeps the dialog from being drawn.
  const provider = openGateway && findPaymentProvider(openGateway);
  return (
    <>
      <Introduction restaurantMode={restaurantMode} />
      {error && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {error}
        </p>
      )}
      <CheckoutSwitches
        payments={payments}
        restaurantMode={restaurantMode}
        onTransfersOpen={() => setTransfersOpen(true)}
      />
      <GatewayCards payments={payments} restaurantMode={restaurantMode} onOpen={setOpenGateway} />
      {!restaurantMode && <CarrierPriorities payments={payments} hasWarehouse={hasWarehouse} goods={props.goods} />}
      {provider && (
        <GatewayDialog
          provider={provider}
          payments={payments}
          restaurantMode={restaurantMode}
          onMercadoPagoConnect={connectMercadoPago}
          onClose={() => setOpenGateway(undefined)}
        />
      )}
      {areTransfersOpen && (
        <TransferMethodsDialog
          payments={payments}
          restaurantMode={restaurantMode}
          onClose={() => setTransfersOpen(false)}
        />
      )}
    </>
  );
}

/**
 * Returns the function that connects Mercado Pago. In a browser that leaves the page, so unsaved settings have to be
 * saved first.
 */
function useMercadoPagoConnection(props: CatalogPaymentsAdminPanelProps, payments: PaymentSettings): () => void {
  const { hasUnsavedSettings, saveSettings, setConfirmDialog } = props;
  const { run, client, place } = payments;
  // A ref and not a state, because connect reads it after waiting for the cloud. A state value
  // would be the one from the render in which connect was created, and so would still say that the
  // store is open.
  const isStoreOpen = useRef(false);
  useEffect(() => {
    // Set here and not only as the initial value: in development, React's strict mode runs the
    // cleanup once and then the effect again, and the ref would stay false from then on. The real
    // cleanup runs when the key of the panel changes or the panel is removed.
    isStoreOpen.current = true;
    return () => {
      isStoreOpen.current = false;
    };
  }, []);
  const connect = () =>
    run("connect-mercadopago", async () => {
      const { authorizationUrl } = await client.connect({ ...place, provider: "mercadopago" });
      // If another store was opened meanwhile, a late answer must not leave the page.
      if (isStoreOpen.current) await openMercadoPagoAuthorization(authorizationUrl);
    });
  return () => {
    // The Android app isn't asked, because only a browser leaves the page. The test of
    // hasUnsavedSettings covers all sections and not just payments, since leaving would lose the
    // changes of every one.
    if (!hasUnsavedSettings || isQuorviNativeAndroid()) return void connect();
    setConfirmDialog({
      title: "Guarda antes de salir",
      msg: "Mercado Pago se abre en esta misma página, y los cambios que no has guardado se perderían.",
      confirmText: "Guardar y conectar",
      danger: false,
      // If something couldn't be saved, saveSettings gives false and the connection doesn't start,
      // so the person stays on the page with their changes.
      action: async () => {
        if (await saveSettings()) await connect();
      },
    });
  };
}

/**
 * Only the wording depends on the mode. No settings are read here, so it can be drawn before the
 * rest.
 */
function Introduction({ restaurantMode }: { restaurantMode: boolean }) {
  return (
    <header>
      <h3 className="font-semibold text-title">{restaurantMode ? "Pagos del menú digital" : "Metodos de pago"}</h3>
      <p className="mt-1 text-muted">
        El dinero llega directamente al {restaurantMode ? "restaurante" : "comercio"}. Quorvi no almacena tarjetas ni
        custodia fondos.{" "}
        {restaurantMode
          ? "Los cobros se asocian a pedidos y cuentas del restaurante sin alterar la preparación ni la disponibilidad del menú."
          : "La vinculacion de pagos es independiente de Mercado Libre: no cambia publicaciones, inventario ni sincronizacion."}
      </p>
    </header>
  );
}

interface CheckoutSwitchesProps {
  payments: PaymentSettings;
  restaurantMode: boolean;
  onTransfersOpen: () => void;
}

/**
 * Draws the switches for the checkout, WhatsApp orders and transfers. Each one passes only its own
 * field to change, which leaves the others as they are. Nothing is sent to the cloud at that
 * point: the changes wait until the page calls the save function that the panel registered.
 */
function CheckoutSwitches({ payments, restaurantMode, onTransfersOpen }: CheckoutSwitchesProps) {
  // The overview describes what is set up, such as gateways and bank accounts, while the settings
  // include switches that aren't saved yet. The warning needs both. With transfers on, an enabled
  // account and the checkout off, it appears, and it goes away once the checkout is switched on.
  // Who may not manage payments sees it without the button.
  const { settings, change, canManage, overview } = payments;
  const { checkoutEnabled, whatsappCheckoutEnabled, transferEnabled } = settings;
  return (
    <SettingsBlock title={restaurantMode ? "Pedidos y cobro" : "Órdenes y cobro"}>
      {!checkoutEnabled && hasReadyPayment(overview, settings) && (
        <WarningNote
          said="Tus clientes aún no ven esta forma de pago."
          openLabel="Activar"
          onOpen={canManage ? () => change({ checkoutEnabled: true }) : undefined}
        />
      )}
      <QuorviSwitch
        label={restaurantMode ? "Cobro en el menú digital" : "Checkout del catalogo"}
        description="Activa el cobro solo cuando exista al menos un metodo listo."
        checked={checkoutEnabled}
        disabled={!canManage}
        onChange={({ target }) => change({ checkoutEnabled: target.checked })}
      />
      {/* A restaurant's menu always takes orders by WhatsApp. */}
      {!restaurantMode && (
        <QuorviSwitch
          label="Crear pedidos por WhatsApp"
          description="Oculta este boton si la tienda desea recibir exclusivamente pagos en linea."
          checked={whatsappCheckoutEnabled}
          disabled={!canManage}
          onChange={({ target }) => change({ whatsappCheckoutEnabled: target.checked })}
        />
      )}
      <QuorviSwitch
        label="Transferencia bancaria"
        description={
          restaurantMode
            ? "Reserva el pedido y crea una cuenta pendiente de confirmación."
            : "Reserva el inventario y crea una orden pendiente de confirmacion."
        }
        checked={transferEnabled}
        disabled={!canManage}
        onChange={({ target }) => change({ transferEnabled: target.checked })}
      />
      {transferEnabled && (
        <QuorviSecondaryButton disabled={!canManage} onClick={onTransfersOpen} className="self-start">
          Configurar
        </QuorviSecondaryButton>
      )}
    </SettingsBlock>
  );
}

/**
 * The cards only report which gateway was chosen. The panel keeps that id and opens the dialog.
 */
interface GatewayCardsProps {
  payments: PaymentSettings;
  restaurantMode: boolean;
  onOpen: (id: GatewayId) => void;
}

/**
 * The cards stay clickable without the right to manage payments, so that those people can still
 * look at a gateway. Its dialog disables the inputs and operations for them.
 */
function GatewayCards({ payments, restaurantMode, onOpen }: GatewayCardsProps) {
  return (
    <section aria-label="Pasarelas" className="grid gap-3 sm:grid-cols-2">
      {catalogPaymentProviders.map(({ id, label, description, restaurantDescription }) => {
        // The check mark below depends on the text of this state's label, so changing the word
        // Habilitado there would make the mark disappear. The second line of a card prefers the
        // name of the connection, such as Mi tienda, then the restaurant's description in that
        // mode, then the general one. An empty name counts as missing.
        const gateway = getGatewayState(payments.overview, id);
        return (
          <button
            key={id}
            type="button"
            onClick={() => onOpen(id)}
            className="flex items-start justify-between gap-3 rounded-card border border-line bg-surface p-4 text-left hover:border-muted"
          >
            <span className="min-w-0">
              <span className="flex items-center gap-1.5 font-semibold">
                {label}
                {gateway.label === "Habilitado" && (
                  <CircleCheck size={16} role="img" aria-label="Pasarela habilitada" className="text-good" />
                )}
              </span>
              <span className="mt-0.5 block text-muted text-small">
                {gateway.connection?.displayName || (restaurantMode && restaurantDescription) || description}
              </span>
            </span>
            <GatewayBadge gateway={gateway} />
          </button>
        );
      })}
    </section>
  );
}
