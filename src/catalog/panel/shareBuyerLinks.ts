import { shareNativeContent } from "../../core/native/sharing";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isProductHiddenInChannel } from "../../inventory/model/productChannelVisibility";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { getCatalogProductSlug } from "../catalogTokens";
import { getStoreCatalogUrl, getStoreFormUrl, getStoreProductUrl } from "./buyerLinks";

export type ShowNotification = (message: string, type?: "success" | "error") => void;

/** What a store sends to its buyers, through whatever application the person chooses. */
export function createLinkSharing(ownerUid: string, showNotification: ShowNotification) {
  async function share(link: { title: string; text: string; url: string }, missing: string, failed: string) {
    try {
      const { shared, cancelled, timeout } = await shareNativeContent(link);
      // Android answers once the person is back, who may well write to the customer first.
      if (!shared && !cancelled && !timeout) showNotification(missing, "error");
    } catch {
      showNotification(failed, "error");
    }
  }

  return {
    shareCatalogLink(store: StoreRecord): Promise<void> {
      const text = "Mira este catalogo en Quorvi.";
      const link = { title: store.name || "Catalogo Quorvi", text, url: getStoreCatalogUrl(store, ownerUid) };
      return share(link, `${NO_SHARE_SHEET} Usa Copiar enlace.`, SHARE_FAILED);
    },
    shareCustomerFormLink(store: StoreRecord): Promise<void> {
      const url = getStoreFormUrl(store, ownerUid);
      const link = { title: "Datos para procesar tu pedido", text: "creado con Quorvi", url };
      return share(link, `${NO_SHARE_SHEET} Usa Copiar formulario.`, SHARE_FAILED);
    },
    async shareProduct(store: StoreRecord, product: InventoryProduct): Promise<void> {
      const slug = getCatalogProductSlug(product);
      const refusal = findProductRefusal(store, product, slug);
      if (refusal) {
        showNotification(refusal, "error");
        return;
      }
      const link = { title: "", text: "", url: getStoreProductUrl(store, ownerUid, slug) };
      await share(link, NO_SHARE_SHEET, "No se pudo compartir este producto.");
    },
  };
}

const NO_SHARE_SHEET = "Este dispositivo no permite abrir el menu para compartir.";
const SHARE_FAILED = "No se pudo abrir el menu para compartir.";

function findProductRefusal(store: StoreRecord, product: InventoryProduct, slug: string): string | undefined {
  if (isProductHiddenInChannel(product, "whatsapp")) {
    return "Este producto esta oculto en WhatsApp. Cambia su visibilidad antes de compartirlo.";
  }
  if (!slug) return "Este producto aun no tiene un identificador publico para compartir.";
  return store.catalogEnabled === true ? undefined : "Activa o publica el catalogo antes de compartir productos.";
}
