import type { PremiumBuilder } from "../builderDocument";
import type { PremiumBuilderPage } from "../builderPage";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "../builderSection";
import { getPremiumBuilderPage } from "../documentPages";
import { cleanPremiumText, makeUniquePremiumId } from "../documentText";
import type { PremiumSectionType } from "../sectionTypes";

/** Visitors see the change once the document is published again. */
export function changePremiumBuilder(document: PremiumBuilder, changes: Partial<PremiumBuilder>): PremiumBuilder {
  const publish = { ...document.publish, status: "draft" as const, draftUpdatedAt: new Date().toISOString() };
  return { ...document, ...changes, publish };
}

export function replacePremiumBuilderPage(document: PremiumBuilder, page: PremiumBuilderPage): PremiumBuilder {
  return { ...document, pages: document.pages.map((other) => (other.id === page.id ? page : other)) };
}

/** Puts another order, or other sections, on the page that the owner is working on. */
export function changeActivePageSections(
  document: PremiumBuilder,
  sectionIds: string[],
  sections: PremiumBuilder["sections"] = document.sections,
): PremiumBuilder {
  const page = { ...getPremiumBuilderPage(document), sectionIds };
  return changePremiumBuilder(replacePremiumBuilderPage(document, page), { sections });
}

/** Still to be added to the document, whose sections have names of their own. */
export function createPremiumSection(
  type: PremiumSectionType,
  sections: PremiumBuilder["sections"],
  contents: { [Name in keyof PremiumBuilderSection]?: unknown } = {},
): PremiumBuilderSection {
  const id = makeUniquePremiumId(type, new Set(Object.keys(sections)), "section");
  return normalizePremiumBuilderSection({ ...contents, id, type, visible: true, locked: false });
}

const COPY_MARK = " copia";

/** Told apart from its original, however long that is called. */
export const addCopyMark = (name: string, maxLength: number): string =>
  cleanPremiumText(name, maxLength - COPY_MARK.length) + COPY_MARK;
