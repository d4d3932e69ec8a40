import { Suspense, useState } from "react";
import type { SettingsSectionProps } from "../../admin/settings/settingsSection";
import type { StoreSettingsForm } from "../../admin/settings/storeSettingsForm";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { AddressBlock } from "./AddressBlock";
import { CatalogLinkBlock } from "./CatalogLinkBlock";
import { CoverBlock } from "./CoverBlock";
import type { CatalogBlockProps } from "./catalogBlock";
import { PoliciesSection } from "./PoliciesSection";
import { PublishBlock } from "./PublishBlock";

const CategoryViewDialog = lazyWindow(() => import("./CategoryViewDialog"));

/** What buyers see on the net, of a store or of a restaurant's menu. Much of it says nothing while there is no catalog. */
export default function CatalogSettingsSection(props: SettingsSectionProps<StoreSettingsForm>) {
  const [openView, setOpenView] = useState<"" | "opening" | "order">("");
  const isOn = props.values.catalogEnabled;
  const isShop = !props.restaurantMode;
  const block: CatalogBlockProps = { ...props, openCategoryView: (part) => setOpenView(part ?? "opening") };
  return (
    <>
      <PublishBlock {...block} />
      <AddressBlock {...block} />
      {/* Its photos */}
      {/* How buyers reach the store, and pay it */}
      {/* How it looks */}
      {/* Where else its products are shown */}
      {/* What the store promises, and who it is */}
      {isShop && isOn && <PoliciesSection {...block} />}
      {isShop && isOn && <CoverBlock {...block} />}
      {/* The online store, and what Quorvi asks of the owner */}
      {isOn && <CatalogLinkBlock {...block} />}
      <Suspense fallback={null}>
        {openView && (
          <CategoryViewDialog {...block} beginsWithOrder={openView === "order"} onClose={() => setOpenView("")} />
        )}
      </Suspense>
    </>
  );
}
