/*
 * Checks each style's sample store from end to end: it has to normalize, pass the checks for
 * publication and give public routes for its pages.
 */
import { expect, test } from "vitest";
import { sceneNames } from "../../../backend/samples/scenes";
import { premiumStorefrontStyles } from "../builderTheme";
import { publishPremiumBuilder } from "../editing/publication";
import { buildPublicPremiumStoreConfig } from "../publicConfig";
import { designSampleStore } from "./designStore";
import { sampleStores } from "./sampleStores";

test.each(premiumStorefrontStyles)("the sample store in the style %s can be published as it is", (style) => {
  const { builder } = designSampleStore(style);
  if (!builder) throw new Error("It has no pages.");
  expect(builder.theme).toMatchObject({ storefrontStyle: style, palette: sampleStores[style].palette });
  // Compares the incomplete items with an empty list, so a failure prints which ones are missing.
  expect(publishPremiumBuilder(builder).validation.items.filter(({ complete }) => !complete)).toEqual([]);
  // Header and footer are included: the home page has ten sections of its own and so counts
  // twelve.
  expect(builder.pages.map(({ sectionIds }) => sectionIds.length)).toEqual([12, 4, 6, 4, 4, 5]);
  expect(sceneNames).toContain(sampleStores[style].photo);
  expect(buildPublicPremiumStoreConfig(designSampleStore(style)).builderPublicRoutes?.routeCount).toBe(6);
});
