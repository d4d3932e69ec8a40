import { useState } from "react";
import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { getInventoryThumbnailUrl, listPhotos } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findVariantByKey } from "../../goods/model/selectableVariants";
import { findProductById } from "../../goods/stock/findProduct";
import { InventoryMediaImage } from "../../inventory/media/InventoryMediaImage";

interface FormProductsPreviewProps {
  /** The products as somebody chose them in the customers' form. */
  items: readonly Fields[];
  inventory: readonly InventoryProduct[];
}

/** The products that somebody would like, folded away until the section is opened. */
export function FormProductsPreview({ items, inventory }: FormProductsPreviewProps) {
  const [isOpen, setIsOpen] = useState(false);
  if (items.length === 0) return null;
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="min-h-11 font-medium underline underline-offset-4"
      >
        {isOpen ? "Ocultar productos" : "Ver productos"}
      </button>
      {isOpen && (
        <ul className="flex flex-col gap-2">
          {items.map((item, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the answers to a form stay where they are
            <FormProduct key={place} item={item} inventory={inventory} />
          ))}
        </ul>
      )}
    </div>
  );
}

function FormProduct({ item, inventory }: { item: Fields; inventory: readonly InventoryProduct[] }) {
  const known = findProductById(inventory, firstText(item.productId, item.id, item.inventoryId));
  const remembered = [item.productSnapshot, item.product].find(isRecord) ?? item;
  const product = known ?? ({ ...remembered, id: firstText(remembered.id) } as InventoryProduct);
  const variant = findVariantByKey(product, firstText(item.variantId));
  const quantity = Math.max(1, Math.floor(Number(item.quantity)) || 1);
  const [photo] = listPhotos(variant ?? {});
  const name = firstText(product.name, remembered.title, item.name, item.productName) || "Producto no disponible";
  const variantName = firstText(variant?.name, item.variantName);
  return (
    <li className="flex items-center gap-3">
      <InventoryMediaImage
        product={product}
        src={photo && getInventoryThumbnailUrl(product, photo)}
        alt=""
        iconSize={20}
        className="size-11"
      />
      <span className="min-w-0 text-small wrap-anywhere">
        {quantity}x {name}
        {variantName && <span className="block text-muted">{variantName}</span>}
      </span>
    </li>
  );
}
