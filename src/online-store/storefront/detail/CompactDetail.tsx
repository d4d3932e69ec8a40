/*
 * Arranges the parts of a product's detail in one grid, with the closing part below it. It has no
 * state and hands its props on to each part.
 */
import { DetailFoot } from "../../../catalog/storefront/products/detail/DetailFoot";
import { DetailPhotos } from "../../../catalog/storefront/products/detail/DetailPhotos";
import { DetailPrice } from "./BuyBar";
import { ProductFacts, ProductName, ProductStory, WhatToChoose } from "./ProductParts";
import type { DetailLayoutProps } from "./storeDetail";

/** The product page of a small store: photos, description and options. */
export function CompactDetail(props: DetailLayoutProps) {
  const { look, words, opened } = props;
  // On large screens the choice column spans both rows, so the story can follow right below the
  // photos; on small ones the source order holds, and the choice comes before the story. Without
  // self-start the column would stretch to the full height and have no room to stick. The foot is
  // outside the grid, so the column stops sticking before it.
  return (
    <>
      <div className={`grid gap-x-6 gap-y-6 lg:grid-rows-[auto_1fr] ${look.columns}`}>
        <DetailPhotos {...props} {...opened.photos} choice={opened.choice} className={look.photos} />
        <div className="flex min-w-0 flex-col gap-5 px-4 lg:sticky lg:top-16 lg:row-span-2 lg:self-start lg:px-0">
          <div className="flex flex-col gap-1">
            <p className={look.eyebrow}>{words.eyebrow}</p>
            <ProductName {...props} />
            <DetailPrice {...props} amountClassName={look.price} align="right" />
          </div>
          <WhatToChoose {...props} />
        </div>
        <div className="flex min-w-0 flex-col gap-6 px-4 lg:px-0">
          <ProductStory {...props} />
          <ProductFacts {...props} />
        </div>
      </div>
      <div className="flex flex-col gap-8 px-4 lg:px-0">
        <DetailFoot {...props} />
      </div>
    </>
  );
}
