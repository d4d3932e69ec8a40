import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import { alimentos } from "./industryTemplates/alimentos";
import { boutique } from "./industryTemplates/boutique";
import { catalogoVisual } from "./industryTemplates/catalogoVisual";
import { comercioModerno } from "./industryTemplates/comercioModerno";
import { editorialAutor } from "./industryTemplates/editorialAutor";
import { estudioAgenda } from "./industryTemplates/estudioAgenda";
import { minimalPremium } from "./industryTemplates/minimalPremium";
import { naturalBelleza } from "./industryTemplates/naturalBelleza";
import { servicios } from "./industryTemplates/servicios";
import { tecnologia } from "./industryTemplates/tecnologia";
import { vanguardiaInmersiva } from "./industryTemplates/vanguardiaInmersiva";
import { vitrinaInstitucional } from "./industryTemplates/vitrinaInstitucional";
import { vitrinaOrganizada } from "./industryTemplates/vitrinaOrganizada";
import { type PremiumSiteKit, premiumSiteKits } from "./siteKits";
import type { PremiumStoreTemplate } from "./storeTemplate";

/** The templates in the order in which they are offered. The first four are also offered as quick choices. */
export const premiumStoreTemplates: readonly PremiumStoreTemplate[] = [
  naturalBelleza,
  boutique,
  tecnologia,
  alimentos,
  servicios,
  minimalPremium,
  catalogoVisual,
  editorialAutor,
  comercioModerno,
  vitrinaOrganizada,
  vitrinaInstitucional,
  vanguardiaInmersiva,
  estudioAgenda,
];

/** Home, products, about, contact and policies. */
const SITE_PAGES = 5;

export type PremiumTemplateCard = ReturnType<typeof listPremiumTemplates>[number];

export function listPremiumTemplates() {
  return premiumStoreTemplates.map(({ id, name, description, tone, theme, sections }) => ({
    id,
    name,
    description,
    tone,
    palette: theme.palette,
    radius: theme.radius,
    sectionTypes: Object.keys(sections) as PremiumSectionType[],
    /** The number of sections on the first page, including its header and footer. */
    sectionCount: Object.keys(sections).length + 2,
    pageCount: SITE_PAGES,
  }));
}

/** A template with the kit that makes a whole site of it. */
export interface PremiumTemplate {
  template: PremiumStoreTemplate;
  kit: PremiumSiteKit;
}

export function findPremiumTemplate(templateId: string): PremiumTemplate | undefined {
  const template = premiumStoreTemplates.find(({ id }) => id === templateId);
  const kit = premiumSiteKits.find(({ templateIds }) => templateIds.includes(templateId));
  return template && kit && { template, kit };
}
