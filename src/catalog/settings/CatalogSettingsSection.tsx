/*
 * Puts together the blocks of the catalog settings and decides which of them appear. Two
 * conditions do most of the work: whether the catalog is on in the form, and whether this is a
 * shop or a restaurant. The blocks receive the same props, so they read and change one shared
 * form. This component also owns the window for categories and product order, which blocks open
 * through a callback in those props.
 */
import { ArrowLeft } from "lucide-react";
import { Suspense, useState } from "react";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { AddressBlock } from "./AddressBlock";
import { AdTagsSection } from "./AdTagsSection";
import { CatalogLinkBlock } from "./CatalogLinkBlock";
import { ContactMessageSection } from "./ContactMessageSection";
import { ContactsSection } from "./ContactsSection";
import { CoverBlock } from "./CoverBlock";
import type { CatalogBlockProps, CatalogSectionValues } from "./catalogBlock";
import { FeedSections } from "./feeds/FeedSections";
import { IdentityRequest, isIdentityAsked } from "./IdentityRequest";
import { OnlineStoreCard } from "./onlineStore/OnlineStoreCard";
import { PaymentSignals } from "./PaymentSignals";
import { PickupSection } from "./PickupSection";
import { PoliciesSection } from "./PoliciesSection";
import { PublishBlock } from "./PublishBlock";
import { AccentColorBlock } from "./photos/AccentColorBlock";
import { OfflinePhotosBlock } from "./photos/OfflinePhotosBlock";
import { PhotoShapeBlock } from "./photos/PhotoShapeBlock";
import { WatermarkBlock } from "./photos/WatermarkBlock";
import { SocialLinks } from "./SocialLinks";
import { StyleSection } from "./StyleSection";
import { WholesaleSection } from "./WholesaleSection";

/**
 * The window's code is imported separately from the section. While it loads, the Suspense fallback
 * below shows nothing.
 */
const CategoryViewDialog = lazyWindow(() => import("./CategoryViewDialog"));

/**
 * The settings of what buyers see online, for a store's catalog or a restaurant's menu. Many of them are hidden while
 * the catalog is off.
 */
export default function CatalogSettingsSection(props: SettingsSectionProps<CatalogSectionValues>) {
  // Empty means closed. The other values tell which part the person came for, so one state holds
  // both facts.
  const [openView, setOpenView] = useState<"" | "opening" | "order">("");
  // Kept here and not in the window, because the window is unmounted on closing and would forget
  // it.
  const [hasOwnCovers, setOwnCovers] = useState(false);
  // Taken from the form, so blocks come and go as soon as the switch is used. A hidden block is
  // unmounted and loses its local state: AdTagsSection, for example, is folded again when it
  // returns. The values in the form aren't touched by this.
  const isOn = props.values.catalogEnabled;
  // Restaurants get no wholesale, payment, feed, ad tag, policy, cover or online store blocks,
  // even while their menu is on.
  const isShop = !props.restaurantMode;
  // The callback comes after the spread so that it wins over a prop of the same name. A call
  // without a part opens the window at "opening", and a call with "order" opens it with the
  // product order unfolded.
  const block: CatalogBlockProps = { ...props, openCategoryView: (part) => setOpenView(part ?? "opening") };
  return (
    <>
      {isShop && props.onBackToSalesChannels && (
        // This button is at the top, because people come from the sales channels for a feed that is far below.
        <div className="sticky -top-4 z-10 -mx-4 -my-4 bg-app px-4 py-2">
          <QuorviSecondaryButton icon={ArrowLeft} onClick={props.onBackToSalesChannels}>
            Volver a canales de venta
          </QuorviSecondaryButton>
        </div>
      )}
      <PublishBlock {...block} />
      <AddressBlock {...block} />
      {isOn && <OfflinePhotosBlock {...block} />}
      {isOn && <WatermarkBlock {...block} />}
      <ContactsSection {...block} />
      <ContactMessageSection {...block} />
      <PickupSection {...block} />
      {isShop && isOn && <PaymentSignals {...block} />}
      {isShop && <WholesaleSection {...block} />}
      {isOn && <PhotoShapeBlock {...block} />}
      {isOn && <AccentColorBlock {...block} />}
      {isOn && <StyleSection {...block} />}
      {isOn && <SocialLinks {...block} />}
      {isShop && isOn && <FeedSections {...block} />}
      {isShop && isOn && <AdTagsSection {...block} />}
      {isShop && isOn && <PoliciesSection {...block} />}
      {isShop && isOn && <CoverBlock {...block} />}
      {isShop && <OnlineStoreCard {...block} />}
      {isIdentityAsked(props.values) && <IdentityRequest {...block} />}
      {isOn && <CatalogLinkBlock {...block} />}
      <Suspense fallback={null}>
        {openView && (
          <CategoryViewDialog
            {...block}
            hasOwnCovers={hasOwnCovers}
            setOwnCovers={setOwnCovers}
            beginsWithOrder={openView === "order"}
            onClose={() => setOpenView("")}
          />
        )}
      </Suspense>
    </>
  );
}
