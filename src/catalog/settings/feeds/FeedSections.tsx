/*
 * Shows the Meta and Google blocks and keeps which of them is open. One set of rows serves both,
 * and a requested part opens its block and scrolls to it.
 */
import { useEffect, useState } from "react";
import { isGoogleMerchantFeedEnabled } from "../../../core/settings/featureFlags";
import { useFeedRows } from "../../feeds/useFeedRows";
import { type CatalogBlockProps, CONTACTS_PART } from "../catalogBlock";
import { GoogleMerchantSection } from "./GoogleMerchantSection";
import { MetaFeedSection } from "./MetaFeedSection";

const META_ID = "catalog-feed-meta";
const GOOGLE_ID = "catalog-feed-google-merchant";

/** The networks that show the store's products besides its catalog. Both use the same rows. */
export function FeedSections(props: CatalogBlockProps) {
  const { askedPart } = props;
  const [isMetaOpen, setMetaOpen] = useState(false);
  const [isGoogleOpen, setGoogleOpen] = useState(false);
  // Rows are requested only while an open block can use them. Google's block doesn't count while
  // its feature is off.
  const rows = useFeedRows(props, isMetaOpen || (isGoogleOpen && isGoogleMerchantFeedEnabled));
  useEffect(() => {
    // Contacts aren't among these blocks, so that request is left alone.
    if (!askedPart || askedPart === CONTACTS_PART) return;
    const isGoogle = askedPart === "google-merchant";
    if (isGoogle) setGoogleOpen(true);
    if (askedPart === "meta") setMetaOpen(true);
    // Waiting for a frame lets the opened block render before the page scrolls to it.
    const frame = requestAnimationFrame(() =>
      document.getElementById(isGoogle ? GOOGLE_ID : META_ID)?.scrollIntoView({ behavior: "smooth", block: "start" }),
    );
    // Drops a pending scroll when another part is requested or the component goes away.
    return () => cancelAnimationFrame(frame);
  }, [askedPart]);
  return (
    <>
      <MetaFeedSection
        {...props}
        id={META_ID}
        rows={rows}
        isFeedOpen={isMetaOpen}
        onToggle={() => setMetaOpen(!isMetaOpen)}
      />
      <GoogleMerchantSection
        {...props}
        id={GOOGLE_ID}
        rows={rows}
        isFeedOpen={isGoogleOpen}
        onToggle={() => setGoogleOpen(!isGoogleOpen)}
      />
    </>
  );
}
