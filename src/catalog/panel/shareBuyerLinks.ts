/*
 * Builds the links that a store sends to its buyers and hands them to the device's sharing menu.
 * Each method reads the open store when it is called, makes the address for that store and its
 * account, and passes it to one shared function that turns the outcome into a notice or into
 * silence. Products have to pass a check first, because a link that buyers can't open shouldn't be
 * sent. Nothing is remembered between calls.
 */
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { shareNativeContent } from "../../core/native/sharing";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isProductHiddenInChannel } from "../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { Notification } from "../../ui/feedback/notification";
import { getStoreCatalogUrl, getStoreFormUrl, getStoreProductUrl, withOwnLinks } from "../buyerLinks";
import { indexCatalogProducts } from "../catalogTokens";
import { getPublicVisibleProducts } from "../publicProducts";
import type { CatalogShell } from "./catalogShell";

interface LinkSharingShell extends Pick<CatalogShell, "getStore" | "showNotification"> {
  /** Returns all products of the open store. */
  getProducts: () => readonly InventoryProduct[];
  copyText: (text: string, message: string) => Promise<void>;
}

/** Shares links of the open store with buyers, through any application that the person chooses. */
export function createLinkSharing({ getStore, getProducts, copyText, showNotification }: LinkSharingShell) {
  // Opens the sharing menu and tells the person only what they need to know. The missing text is
  // for a device that answered without sharing, and the failed text is for an error. If the person
  // closes the menu, cancelled is set and nothing is said. The action becomes a button in the
  // missing notice only.
  async function share(
    link: { title: string; text: string; url: string },
    missing: string,
    failed: string,
    action?: Notification["action"],
  ) {
    try {
      const { shared, cancelled, timeout } = await shareNativeContent(link);
      // On Android, the answer only comes when the person returns, who may first write to the customer. So a timeout
      // isn't an error.
      if (!shared && !cancelled && !timeout) showNotification(missing, "error", action);
    } catch {
      showNotification(failed, "error");
    }
  }

  return {
    async shareCatalogLink(): Promise<void> {
      // The store is read at each call and not once at creation, so the link belongs to the store
      // that is open at that moment.
      const store = getStore();
      if (!store) return;
      const url = getStoreCatalogUrl(withOwnLinks(store), getAccountDataOwner());
      const link = { title: store.name || "Catalogo Quorvi", text: "Mira este catalogo en Quorvi.", url };
      await share(link, `${NO_SHARE_SHEET} Usa Copiar enlace.`, SHARE_FAILED);
    },
    async shareCustomerFormLink(): Promise<void> {
      const store = getStore();
      if (!store) return;
      const url = getStoreFormUrl(withOwnLinks(store), getAccountDataOwner());
      const link = { title: "Datos para procesar tu pedido", text: "creado con Quorvi", url };
      await share(link, `${NO_SHARE_SHEET} Usa Copiar formulario.`, SHARE_FAILED);
    },
    async shareProduct(product: InventoryProduct): Promise<void> {
      const store = getStore();
      // The token is worked out among all publicly visible products, since it depends on the
      // others: a product that is alone with its name gets one like cafe-500-g, while a second
      // product of that name gets one from its id, like p2. Passing only this product would miss
      // such a clash.
      const token = indexCatalogProducts(getPublicVisibleProducts(getProducts())).getToken(product);
      const refusal = findProductRefusal(store, product, token);
      // The refusal is never empty when the store is null, so this notice always has a text. The
      // check of the store itself lets the lines below use it as present.
      if (!store || refusal) {
        showNotification(refusal, "error");
        return;
      }
      const url = getStoreProductUrl(withOwnLinks(store), getAccountDataOwner(), token);
      // There is no button to copy a product's link, so the notice offers it.
      const copyLink = { label: "Copiar enlace", onClick: () => copyText(url, "Link copiado") };
      // Title and text stay empty so that the link goes out alone.
      await share({ title: "", text: "", url }, NO_SHARE_SHEET, "No se pudo compartir este producto.", copyLink);
    },
  };
}

/**
 * These constants stand below the function that uses them. That works because its methods read
 * them only when they are called, after the module has loaded.
 */
const NO_SHARE_SHEET = "Este dispositivo no permite abrir el menu para compartir.";
const SHARE_FAILED = "No se pudo abrir el menu para compartir.";

/** Returns why the product can't be shared. Empty if it can. */
function findProductRefusal(store: StoreRecord | null, product: InventoryProduct, token: string): string {
  // Only one reason is told, so the order matters: a hidden product in a catalog that is switched
  // off is reported as hidden first.
  if (isProductHiddenInChannel(product, "whatsapp")) {
    return "Este producto esta oculto en WhatsApp. Cambia su visibilidad antes de compartirlo.";
  }
  if (!token) return "Este producto aun no tiene un identificador publico para compartir.";
  // A null store ends up with this last text too, because its missing catalogEnabled isn't true.
  return store?.catalogEnabled === true ? "" : "Activa o publica el catalogo antes de compartir productos.";
}
