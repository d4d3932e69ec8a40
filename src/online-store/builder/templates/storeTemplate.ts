import type { PremiumPalette, PremiumTypographyId } from "../../../store-design/builderTheme";
import type { PremiumPublicSectionType } from "../../../store-design/sectionTypes";

/** A starting point for one kind of business: how its store looks, what its first page shows and what stands there. */
export interface PremiumStoreTemplate {
  id: string;
  name: string;
  description: string;
  /** In two or three words. */
  tone: string;
  theme: {
    typography: PremiumTypographyId;
    palette: PremiumPalette;
    radius: number;
    buttonStyle: string;
    shadowStyle?: string;
  };
  navigation?: TemplateNavigation;
  /** In the order of the first page, between its header and its footer. Buyers may read the words as they stand. */
  sections: { [Type in PremiumPublicSectionType]?: TemplateSection };
}

interface TemplateSection {
  label?: string;
  settings: object;
}

export interface TemplateLink {
  id: string;
  label: string;
  kind: "page" | "section";
  targetPageId: string;
  targetSectionId?: string;
}

export interface TemplateColumn {
  id: string;
  title: string;
  links: TemplateLink[];
}

export interface TemplateNavigation {
  headerLinks: TemplateLink[];
  footerColumns: TemplateColumn[];
}

export const toPage = (id: string, label: string, targetPageId: string): TemplateLink => ({
  id,
  label,
  kind: "page",
  targetPageId,
});

/** Of the first page. */
export const toSection = (id: string, label: string, targetSectionId: PremiumPublicSectionType): TemplateLink => ({
  id,
  label,
  kind: "section",
  targetPageId: "home",
  targetSectionId,
});
