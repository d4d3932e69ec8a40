/*
 * Checks which report the search panel shows for a page, how many items it lists, and what it says
 * without any audit. The panel is rendered with a normalized sample store and callbacks that do
 * nothing, so the props alone decide the outcome.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder } from "../../../store-design/builderDocument";
import { designSampleStore } from "../../../store-design/testing/designStore";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { buildPremiumSeoAccessibilityAudit } from "../guidance/seoAudit";
import type { PremiumBuilderInspectorProps } from "./inspectorProps";
import { PageSeo } from "./PageSeo";

const show = prepareTestPage();
const config = designSampleStore();
const nothing = () => undefined;

/**
 * Builds its own document from `config`. Changes that a test makes to another copy reach the panel
 * only through `audits`.
 */
function showPage(activePageId: string, audits: Partial<PremiumBuilderInspectorProps> = {}): void {
  const builder = { ...normalizePremiumBuilder(config.builder, config), activePageId };
  show(
    <PageSeo
      {...audits}
      builder={builder}
      selectedId="seo"
      onThemePatch={nothing}
      onSectionPatch={nothing}
      onSectionToggle={nothing}
      onSectionSettingsPatch={nothing}
      onResponsivePatch={nothing}
      onDeviceMode={nothing}
      onSeoPatch={nothing}
    />,
  );
}

const listItems = () => document.querySelectorAll("[data-premium-builder-seo-accessibility-item]").length;

test("each page has its own report; a hidden one shows the first page's", () => {
  const builder = normalizePremiumBuilder(config.builder, config);
  // Only the audit sees "about" as hidden. The panel still gets it as the active page, so the
  // expected "home" has to come from the choice of the report.
  const pages = builder.pages.map((page) => (page.id === "about" ? { ...page, visible: false } : page));
  const audit = buildPremiumSeoAccessibilityAudit({ builder: { ...builder, pages } });
  const readPage = () =>
    find("[data-premium-builder-seo-accessibility-page]").dataset.premiumBuilderSeoAccessibilityPage;
  showPage("products", { seoAccessibilityAudit: audit });
  expect(readPage()).toBe("products");
  showPage("about", { seoAccessibilityAudit: audit });
  expect(readPage()).toBe("home");

  const [home] = audit.pageReports;
  if (!home) throw new Error("The sample store has a first page.");
  // With nothing pending, four items are expected instead of an empty list.
  expect(listItems()).toBe(home.pending.length || 4);
  // Marks up to seven checks as open, more than the five that the list may show.
  const pending = home.checks.slice(0, 7).map((check) => ({ ...check, complete: false }));
  showPage("home", { seoAccessibilityAudit: { ...audit, pageReports: [{ ...home, pending }] } });
  expect(listItems()).toBe(5);
});

test("before the store was looked through, nothing is claimed about it", () => {
  showPage("home");
  expect(document.body.textContent).toContain("Sin diagnostico tecnico disponible.");
  expect(find("[data-premium-builder-quality-score]").textContent).toBe("0%");
  expect(listItems()).toBe(0);
});
