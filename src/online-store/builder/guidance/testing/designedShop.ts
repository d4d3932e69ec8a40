/*
 * Provides online stores for tests, starting from the sample store and passing through the same
 * normalizers as the program's own data. A test describes its case as a change, a function from
 * one builder to the next, and designShop applies it last. The helpers return such functions
 * instead of acting at once, so chain can join several into one.
 */
import { toStorefrontCatalog } from "../../../../catalog/snapshot/storefrontCatalog";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../../store-design/builderDocument";
import { normalizePremiumBuilderSection } from "../../../../store-design/builderSection";
import { updatePremiumBuilderPage } from "../../../../store-design/editing/pages";
import type { PremiumSectionType } from "../../../../store-design/sectionTypes";
import { normalizePremiumStoreConfig } from "../../../../store-design/storeConfig";
import { designSampleStore } from "../../../../store-design/testing/designStore";
import type { DesignedStore } from "../designedSite";

type Change = (builder: PremiumBuilder) => PremiumBuilder;

/**
 * The cast lets a product with just these three fields through the type check.
 */
export const goods = toStorefrontCatalog({ products: [{ id: "pan", name: "Pan", price: 4_000 }] as never });
export const emptyShelf = toStorefrontCatalog();

/** Creates a finished online store and makes one change to it. */
export function designShop(change: Change = (builder) => builder, catalog = goods): DesignedStore {
  // The change reaches only the returned builder. The draft beside it still holds the design from
  // before the change.
  const store = { id: "tienda", name: "Luz del Sur" };
  const draft = normalizePremiumStoreConfig(designSampleStore(), store);
  return { builder: change(normalizePremiumBuilder(draft.builder, draft, store)), draft, store, catalog };
}

export const changePage =
  (pageId: string, changes: object): Change =>
  (builder) =>
    updatePremiumBuilderPage(builder, pageId, changes);

export const changeSettings =
  (id: string, settings: object, changes: object = {}): Change =>
  (builder) => {
    // Given settings win over existing ones, and the merged section is normalized again, so a test
    // can't rely on invalid values staying as written. An unknown id starts from an empty section.
    const section = builder.sections[id];
    const changed = normalizePremiumBuilderSection({
      ...section,
      ...changes,
      settings: { ...section?.settings, ...settings },
    });
    return { ...builder, sections: { ...builder.sections, [id]: changed } };
  };

/** Adds new sections to a page, before its footer. */
export const addSections =
  (pageId: string, types: PremiumSectionType[], settings: object = {}): Change =>
  (builder) => {
    // Numbering starts at new-1 in every call, so two calls in one chain use the same ids.
    const added = types.map((type, place) =>
      normalizePremiumBuilderSection({ id: `new-${place + 1}`, type, settings }),
    );
    const sections = { ...builder.sections, ...Object.fromEntries(added.map((section) => [section.id, section])) };
    const sectionIds = builder.pages.find(({ id }) => id === pageId)?.sectionIds ?? [];
    // Drops the last id and puts "footer" back at the end, which relies on the page ending with
    // its footer.
    const ids = [...sectionIds.slice(0, -1), ...added.map(({ id }) => id), "footer"];
    return updatePremiumBuilderPage({ ...builder, sections }, pageId, { sectionIds: ids });
  };

/**
 * Applied from left to right, so a later change sees and can override what an earlier one did.
 */
export const chain =
  (...changes: Change[]): Change =>
  (builder) =>
    changes.reduce((changed, change) => change(changed), builder);
