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
  /** True when the current profile may change anything here. */
  canManage: boolean;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

/** What all views of the channel share. */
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

  /** Asks for confirmation and removes the link. `onUnlinked` is called only after that has succeeded. */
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
    /** True when buttons that change something can be pressed now. */
    canChange: canManage && !busyKey,
    showNotification,
    setConfirmDialog,
    inventory,
    /** The products that can be sold on the marketplace, sorted by name. */
    products,
    /** Only contains the names of these products. Hidden and deleted ones are missing. */
    productNames,
    linkedProductIds,
    unlinkProduct,
  };
}
