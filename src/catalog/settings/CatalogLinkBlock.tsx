/*
 * Shows the catalog's full link as text and as a button that opens it, with wording for a shop or
 * a restaurant.
 */
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { NewTabLink } from "../../ui/controls/NewTabLink";
import { getStoreCatalogUrl, withOwnLinks } from "../buyerLinks";
import type { CatalogBlockProps } from "./catalogBlock";

export function CatalogLinkBlock({ store, restaurantMode }: CatalogBlockProps) {
  // The link is built from the store as withOwnLinks returns it, together with the owner of the
  // account's data. The text and the button share this one value, so they can't differ.
  const address = getStoreCatalogUrl(withOwnLinks(store), getAccountDataOwner());
  return (
    <div className="flex flex-wrap items-center gap-3 rounded-card border border-line bg-surface p-4">
      <p className="min-w-0 flex-1 basis-[14rem] text-small">
        {restaurantMode ? "Link del menú:" : "Link:"} <span className="font-mono">{address}</span>
      </p>
      <NewTabLink href={address}>{restaurantMode ? "Abrir menú" : "Abrir"}</NewTabLink>
    </div>
  );
}
