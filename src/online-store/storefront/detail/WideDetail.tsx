/*
 * Lays out a product for the looks with isWide set: photos beside a column for buying, then
 * collapsible texts, then the foot. What the buyer has chosen arrives in opened and goes on to the
 * photos, the options and the availability badge, so these agree with one another. The styling
 * classes come from look and the fixed texts from words, which lets one layout serve several
 * styles as well as both shops and restaurants.
 */
import { BadgeCheck, Boxes, type LucideIcon, Plus, ShieldCheck, Truck } from "lucide-react";
import type { ReactNode } from "react";
import { DetailFoot } from "../../../catalog/storefront/products/detail/DetailFoot";
import { DetailPhotos } from "../../../catalog/storefront/products/detail/DetailPhotos";
import { getSoldOutText } from "../../../catalog/storefront/products/productState";
import { AddButton, DetailPrice } from "./BuyBar";
import { FactList, ProductName, ProductStory, WhatToChoose } from "./ProductParts";
import type { DetailLayoutProps } from "./storeDetail";

/** The product page of a large store, which also tells how the store sells the product. */
export function WideDetail(props: DetailLayoutProps) {
  const { product, look, words, opened } = props;
  // Empty names are dropped before joining: "Ropa" and "Camisas" give "Ropa / Camisas", "Ropa"
  // alone gets no slash, and with neither the result is an empty string, so words.shelf is shown
  // instead.
  const shelf = [product.categoryName, product.subcategoryName].filter(Boolean).join(" / ");
  // The add button needs opened.onAdd and is hidden below the lg width. The fold for attributes is
  // left out when the product has none, so no empty box remains.
  return (
    <>
      <div className={`grid gap-6 ${look.columns}`}>
        <DetailPhotos
          {...props}
          {...opened.photos}
          choice={opened.choice}
          thumbnailPosition="left"
          className={look.photos}
        />
        <div className="flex min-w-0 flex-col gap-5 px-4 lg:sticky lg:top-16 lg:self-start lg:px-0">
          <div className="flex flex-col items-start gap-2">
            <p className={look.eyebrow}>{shelf || words.shelf}</p>
            <ProductName {...props} />
            <DetailPrice {...props} amountClassName={look.price} />
            <Stock {...props} />
          </div>
          <WhatToChoose {...props} />
          {opened.onAdd && <AddButton {...props} className="max-lg:hidden" />}
          <Promises {...props} />
        </div>
      </div>
      <div className="grid items-start gap-4 px-4 lg:grid-cols-3 lg:gap-6 lg:px-0">
        <div className="min-w-0 lg:col-span-2">
          <Fold look={look} title={words.description} isOpen>
            <ProductStory {...props} />
          </Fold>
        </div>
        <div className="flex min-w-0 flex-col gap-4">
          {product.attributes.length > 0 && (
            <Fold look={look} title={words.facts} isOpen data-premium-product-attributes="true">
              <FactList attributes={product.attributes} />
            </Fold>
          )}
          {[words.delivery, words.exceptions].map(({ title, text }) => (
            <Fold key={title} look={look} title={title}>
              {text}
            </Fold>
          ))}
        </div>
      </div>
      <div className="flex flex-col gap-8 px-4 lg:px-0">
        <DetailFoot {...props} />
      </div>
    </>
  );
}

/**
 * Availability is read from the buyer's current choice, not from the product, so the badge can
 * change as options are picked.
 */
function Stock({ product, opened, restaurantMode }: DetailLayoutProps) {
  const { isAvailable } = opened.choice;
  // Used only while the choice is available; a made-to-order product that isn't available gets the
  // sold-out text like any other.
  const inStock = product.madeToOrder ? "Disponible por encargo" : "Disponible";
  return (
    <span
      className={`rounded-full px-2.5 py-0.5 font-semibold text-small ${isAvailable ? "bg-good-ground text-good" : "bg-surface-2 text-muted"}`}
    >
      {isAvailable ? inStock : getSoldOutText(restaurantMode)}
    </span>
  );
}

/**
 * Matched by position with words.assurances: delivery, order, policies, stock. Reordering one list
 * without the other puts icons beside the wrong texts.
 */
const PROMISE_ICONS: readonly LucideIcon[] = [Truck, BadgeCheck, ShieldCheck, Boxes];

function Promises({ words, look }: DetailLayoutProps) {
  return (
    <ul className={`grid grid-cols-2 ${look.promises}`}>
      {words.assurances.map((text, place) => {
        // A text beyond the fourth place has no icon of its own and gets the badge.
        const Icon = PROMISE_ICONS[place] ?? BadgeCheck;
        return (
          <li key={text} className={`flex items-center gap-2 text-small ${look.promise}`}>
            <Icon size={18} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
            {text}
          </li>
        );
      })}
    </ul>
  );
}

/**
 * The data attribute is declared here so that a caller can mark a fold; Fold passes it on to the
 * details element unchanged.
 */
interface FoldProps extends Pick<DetailLayoutProps, "look"> {
  title: string;
  isOpen?: boolean;
  children: ReactNode;
  "data-premium-product-attributes"?: "true";
}

/**
 * The browser does the opening and closing, without React state. isOpen gives the state at first;
 * left out, the fold starts closed. While isOpen keeps its value, a later render leaves a fold as
 * the buyer has set it.
 */
function Fold({ look, title, isOpen, children, ...marks }: FoldProps) {
  return (
    <details {...marks} open={isOpen} className={`group ${look.fold}`}>
      <summary className="flex min-h-12 cursor-pointer list-none items-center justify-between gap-3 py-2 font-semibold [&::-webkit-details-marker]:hidden">
        {title}
        <Plus size={18} aria-hidden className="shrink-0 transition-transform group-open:rotate-45" />
      </summary>
      <div className="pb-4">{children}</div>
    </details>
  );
}
