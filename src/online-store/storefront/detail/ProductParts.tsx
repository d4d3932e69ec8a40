import { hasVisibleRichText } from "../../../catalog/storefront/productDetailLayout";
import { DishInformation } from "../../../catalog/storefront/products/detail/DishInformation";
import { PublicProductOptionsPicker } from "../../../catalog/storefront/products/ProductOptionsPicker";
import { RichTextView } from "../../../ui/richText/RichTextView";
import type { DetailLayoutProps } from "./storeDetail";

/**
 * The product's name. It is the main heading of a page, and a second one in a dialog, since the page below has its own.
 */
export function ProductName({ product, words, look, isPage }: DetailLayoutProps) {
  const Heading = isPage ? "h1" : "h2";
  return <Heading className={`w-full text-pretty break-words ${look.name}`}>{product.name || words.product}</Heading>;
}

/** The options to choose from, and what guests have to know about a dish before they choose. */
export function WhatToChoose({ opened, ...props }: DetailLayoutProps) {
  return (
    <>
      <PublicProductOptionsPicker {...props} />
      <DishInformation
        product={props.product}
        modifiers={opened.choice.modifiers}
        restaurantMode={props.restaurantMode}
      />
    </>
  );
}

export function ProductStory({ product }: DetailLayoutProps) {
  if (!hasVisibleRichText(product.description)) return <p className="text-muted">Sin descripcion.</p>;
  return <RichTextView text={product.description} className="max-w-[68ch]" />;
}

/** Lists the product's attributes. Draws nothing when it has none. */
export function ProductFacts({ product, words }: DetailLayoutProps) {
  if (product.attributes.length === 0) return null;
  return (
    <section data-premium-product-attributes="true">
      <h3 className="mb-2 font-semibold text-input">{words.facts}</h3>
      <FactList attributes={product.attributes} />
    </section>
  );
}

export function FactList({ attributes }: Pick<DetailLayoutProps["product"], "attributes">) {
  return (
    <dl className="divide-y divide-line">
      {attributes.map(({ id, name, value }) => (
        <div key={id} className="grid grid-cols-[minmax(0,2fr)_minmax(0,3fr)] gap-3 py-2">
          <dt className="text-muted">{name}</dt>
          <dd className="break-words font-medium">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
