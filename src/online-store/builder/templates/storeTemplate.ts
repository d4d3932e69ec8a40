import type { PremiumPalette, PremiumTypographyId } from "../../../store-design/builderTheme";
import type { PremiumPublicSectionType } from "../../../store-design/sectionTypes";

/** A starting point for one kind of business: the look of the store, and the sections and texts of its first page. */
export interface PremiumStoreTemplate {
  id: string;
  name: string;
  description: string;
  /** The mood, in two or three words. */
  tone: string;
  theme: {
    typography: PremiumTypographyId;
    palette: PremiumPalette;
    radius: number;
    buttonStyle: string;
    shadowStyle?: string;
  };
  navigation?: TemplateNavigation;
  /**
   * The sections of the first page in their order, between its header and its footer. Their texts are fit for buyers as
   * they are.
   */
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

/** Creates a link to a section of the first page. */
export const toSection = (id: string, label: string, targetSectionId: PremiumPublicSectionType): TemplateLink => ({
  id,
  label,
  kind: "section",
  targetPageId: "home",
  targetSectionId,
});
