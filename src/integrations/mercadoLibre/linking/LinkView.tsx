import { useMemo, useState } from "react";
import type { MercadoLibreListing, MercadoLibreMappingRow } from "../../../core/backend/mercadoLibreRecords";
import { useBackLayer } from "../../../ui/backLayer/useBackLayer";
import type { MercadoLibreChannel } from "../useMercadoLibreChannel";
import { LinkIntroduction } from "./LinkIntroduction";
import { ListingDialog, LOAD_LINK } from "./ListingDialog";
import { ListingsPage } from "./ListingsPage";
import { LINK, MappingDialog } from "./MappingDialog";
import { ProductDialog } from "./ProductDialog";
import { readListings, useListings } from "./useListings";

interface LinkViewProps {
  channel: MercadoLibreChannel;
  statusFilter: string;
  onStatusFilter: (status: string) => void;
  onClose: () => void;
}

interface OpenListing {
  listing: MercadoLibreListing;
  /**
   * The state of linking: first a product is chosen, and then its variants are linked. While this is missing, the
   * details of the listing are open.
   */
  linking?: Linking;
}

interface Linking {
  /** The id of the product whose link is being edited. Empty for a new link. */
  editedProductId: string;
  /** The id of the chosen product. Empty until one is chosen. */
  productId: string;
  productSearch: string;
}

const startLinking = (editedProductId = ""): Linking => ({ editedProductId, productId: "", productSearch: "" });

/** Lists the seller's listings, each of which can be linked to the stock of a product. */
export function LinkView({ channel, statusFilter, onStatusFilter, onClose }: LinkViewProps) {
  const { client, place, products, productNames, linkedProductIds, run, unlinkProduct, showNotification } = channel;
  const listings = useListings({ client, place, statusFilter });
  const [opened, setOpened] = useState<OpenListing>();
  const { listing, linking } = opened ?? {};
  const leave = () => {
    channel.clearError();
    onClose();
  };
  useBackLayer({
    id: "admin:marketplaces:internal-view",
    label: "Vincular publicaciones",
    priority: 920,
    isOpen: true,
    close: leave,
  });

  const knownListings = useMemo(() => [...listings.known.values()], [listings.known]);
  const editedProductId = linking?.editedProductId ?? "";
  const freeProducts = useMemo(() => {
    const isEdited = ({ id }: { id: string }) => id === editedProductId;
    const free = products.filter((each) => !linkedProductIds.has(each.id) && !isEdited(each));
    // The current product comes first, because usually only its variants are linked differently.
    return [...products.filter(isEdited), ...free];
  }, [products, linkedProductIds, editedProductId]);
  const product = linking && products.find(({ id }) => id === linking.productId);

  /** Changes the open listing, unless the person has opened another one before the answer arrived. */
  const changeOpened = (id: string, changed?: OpenListing) =>
    setOpened((current) => (current?.listing.id === id ? changed : current));

  const editLink = async (pressed: MercadoLibreListing) => {
    const { id, linkedProductId, linkedItemIds } = pressed;
    // The product's variants can have their own listings, on pages that weren't loaded yet.
    const itemIds = [...new Set([id, ...linkedItemIds].map((itemId) => itemId.trim()).filter(Boolean))];
    const linked = await run(LOAD_LINK, async () =>
      readListings(
        await client.getSellerListingsByIds({ ...place, itemIds }),
        "Mercado Libre no devolvio la vinculacion completa.",
      ),
    );
    if (!linked) return;
    listings.remember(linked);
    const current = linked.find((each) => each.id === id) ?? pressed;
    changeOpened(id, { listing: current, linking: startLinking(linkedProductId) });
  };

  const link = async (listingId: string, productId: string, mappingRows: MercadoLibreMappingRow[]) => {
    const itemIds = [...new Set(mappingRows.map(({ itemId }) => itemId))];
    const request = { ...place, productId, itemIds, mappingRows };
    const answer = await run(LINK, () =>
      client.linkListing(editedProductId ? { ...request, replaceProductId: editedProductId } : request),
    );
    if (!answer) return;
    const message = answer.message || "Publicacion vinculada. Quorvi administrara el stock desde ahora.";
    showNotification(message, answer.partial ? "error" : "success");
    if (!answer.publication) return;
    changeOpened(listingId);
    listings.reload(itemIds);
  };

  return (
    <>
      <LinkIntroduction onLeave={leave} />
      <ListingsPage
        listings={listings}
        statusFilter={statusFilter}
        onStatusFilter={onStatusFilter}
        productNames={productNames}
        onOpen={(pressed) => setOpened({ listing: pressed })}
      />
      {listing && !linking && (
        <ListingDialog
          channel={channel}
          listing={listing}
          onLink={() => setOpened({ listing, linking: startLinking() })}
          onEdit={() => editLink(listing)}
          onUnlink={() =>
            unlinkProduct(listing.linkedProductId, () => {
              changeOpened(listing.id);
              listings.reload();
            })
          }
          onClose={() => setOpened(undefined)}
        />
      )}
      {listing && linking && !product && (
        <ProductDialog
          listing={listing}
          isEditing={editedProductId !== ""}
          products={freeProducts}
          initialSearch={linking.productSearch}
          onChoose={({ id }, productSearch) =>
            setOpened({ listing, linking: { editedProductId, productId: id, productSearch } })
          }
          onClose={() => setOpened({ listing })}
        />
      )}
      {listing && linking && product && (
        <MappingDialog
          channel={channel}
          listing={listing}
          knownListings={knownListings}
          product={product}
          editedProductId={editedProductId}
          onLink={(mappingRows) => link(listing.id, product.id, mappingRows)}
          onChangeProduct={() => setOpened({ listing, linking: { ...linking, productId: "" } })}
          onClose={() => setOpened({ listing })}
        />
      )}
    </>
  );
}
