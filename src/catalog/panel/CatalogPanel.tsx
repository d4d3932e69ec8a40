import { Store } from "lucide-react";
import { toFields } from "../../core/rules/cloudValues";
import { hasPublicCatalog, isCatalogBlocked } from "../../core/rules/storeStatus";
import { isEnvios99AccountConnected } from "../../shipping/account/envios99Connection";
import { UnmeasuredNote } from "../../shipping/settings/UnmeasuredNote";
import { NewTabLink } from "../../ui/controls/NewTabLink";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { NoticePage } from "../../ui/NoticePage";
import { BuyerLinkBox } from "./BuyerLinkBox";
import { CatalogHeader, getCatalogTitle } from "./CatalogHeader";
import { CatalogPreview } from "./CatalogPreview";
import { CustomerFormBox } from "./CustomerFormBox";
import type { CatalogPanelProps } from "./catalogPanelProps";
import { OrderingNote } from "./OrderingNote";
import { findOrderingGap } from "./orderingGap";
import { PauseBox } from "./PauseBox";

/** The page about the store's public catalog, with the ways to change it. */
export function CatalogPanel(props: CatalogPanelProps) {
  const { store, restaurantMode, canManageCatalog, onOpenSettings } = props;
  if (store.catalogEnabled !== true) return <DisabledCatalog {...props} />;
  if (!canManageCatalog) return <CatalogToShow {...props} />;
  const orderingGap = findOrderingGap(store);
  return (
    <div className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <CatalogHeader
        restaurantMode={restaurantMode}
        takesOrders={!orderingGap}
        onOpenSettings={onOpenSettings && (() => onOpenSettings())}
      />
      {orderingGap && <OrderingNote gap={orderingGap} onOpenSettings={onOpenSettings} />}
      <BuyerLinkBox {...props} />
      {!restaurantMode && isEnvios99AccountConnected(store.shipping99Connection) && (
        <UnmeasuredNote products={props.inventory} onOpen={props.onOpenUnmeasured} />
      )}
      {/* A restaurant may have been paused while it was still a shop, and then needs the button to open again. */}
      {hasPublicCatalog(store) && (!restaurantMode || store.catalogPaused === true) && <PauseBox {...props} />}
      {!restaurantMode && <CustomerFormBox {...props} />}
      <CatalogPreview {...props} />
    </div>
  );
}

function DisabledCatalog({ store, restaurantMode, onOpenAdministration }: CatalogPanelProps) {
  const text = restaurantMode
    ? "El menú digital está desactivado. Actívalo desde Administración para publicar platos, QR y canales de pedido."
    : "El catálogo está desactivado para esta tienda. Actívalo desde Administración para publicar productos y compartir el enlace.";
  // Nobody in the store can turn a blocked catalog on again.
  const blocked =
    "Bloqueado por revisión: tus clientes no lo ven por ahora. Desde Administración, en Configuración de tienda, puedes ver el motivo y enviar las fotos de identificación.";
  return (
    <NoticePage
      icon={Store}
      title={getCatalogTitle(restaurantMode)}
      text={`${isCatalogBlocked(toFields(store)) ? blocked : text}${onOpenAdministration ? "" : " Lo hace un administrador."}`}
    >
      {onOpenAdministration && (
        <QuorviPrimaryButton onClick={onOpenAdministration}>Ir a administración</QuorviPrimaryButton>
      )}
    </NoticePage>
  );
}

/** Shown to staff who may show and share the catalog, but not change it. */
function CatalogToShow({ restaurantMode, catalogUrl }: CatalogPanelProps) {
  const text = restaurantMode
    ? "Tu perfil puede abrir el menú para mostrarlo o compartirlo, sin acceder a su configuración interna."
    : "Tu perfil puede abrir el catálogo público para mostrarlo o compartirlo con clientes, sin acceder a la configuración interna.";
  return (
    <NoticePage icon={Store} title={getCatalogTitle(restaurantMode)} text={text}>
      <NewTabLink href={catalogUrl}>{restaurantMode ? "Abrir menú digital" : "Abrir catálogo público"}</NewTabLink>
    </NoticePage>
  );
}
