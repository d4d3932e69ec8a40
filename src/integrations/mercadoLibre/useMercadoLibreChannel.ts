import { useMemo } from "react";
import type { MercadoLibreClient } from "../../core/backend/mercadoLibreClient";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import { confirmationPhrases } from "./confirmationPhrases";
import { getProductName, listLinkableProducts } from "./linkableProducts";
import { useChannelOperations } from "./useChannelOperations";

export interface MercadoLibreChannelSettings {
  client: MercadoLibreClient;
  ownerUid: string;
  storeId: string;
  inventory: readonly InventoryProduct[];
  /** Whether the profile in use may change anything here. */
  canManage: boolean;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

/** What every view of the channel works with. */
export type MercadoLibreChannel = ReturnType<typeof useMercadoLibreChannel>;

export function useMercadoLibreChannel(settings: MercadoLibreChannelSettings) {
  const { client, ownerUid, storeId, inventory, canManage, showNotification, setConfirmDialog } = settings;
  const place = useMemo(() => ({ ownerUid, storeId }), [ownerUid, storeId]);
  const operations = useChannelOperations({ client, place, showNotification });
  const { status, busyKey, run } = operations;

  const products = useMemo(() => listLinkableProducts(inventory, storeId), [inventory, storeId]);
  const productNames = useMemo(
    () => new Map(products.map((product) => [product.id, getProductName(product)])),
    [products],
  );
  const linkedProductIds = useMemo(() => new Set(status?.publications.map(({ productId }) => productId)), [status]);

  /** Asks first. What is open about the link closes when it is gone, and only then. */
  const unlinkProduct = (productId: string, onUnlinked?: () => void) =>
    setConfirmDialog({
      title: "Cancelar vinculacion con Mercado Libre",
      msg: `Quorvi dejara de sincronizar el stock de ${productNames.get(productId) ?? "este producto"}. La publicacion, sus ventas y su contenido no se modificaran en Mercado Libre.`,
      action: async () => {
        const answer = await run(
          `unlink-${productId}`,
          () => client.unlinkListing({ ...place, productId, confirmation: confirmationPhrases.unlink }),
          "Producto desvinculado. La publicacion sigue intacta en Mercado Libre.",
        );
        if (answer) onUnlinked?.();
      },
    });

  return {
    ...operations,
    client,
    place,
    canManage,
    /** Whether what changes something can be pressed now. */
    canChange: canManage && !busyKey,
    showNotification,
    setConfirmDialog,
    inventory,
    /** Those that may be sold on the marketplace, by name. */
    products,
    /** Of those alone: what was hidden there or deleted has none. */
    productNames,
    linkedProductIds,
    unlinkProduct,
  };
}
