import type { ComponentType } from "react";
import type { PremiumPublicSectionType } from "../../../store-design/sectionTypes";
import { HeroSection } from "../sections/heroes/HeroSection";
import { PremiumCategoryStrip } from "../sections/PremiumCategoryStrip";
import { PremiumLocationSection } from "../sections/PremiumLocationSection";
import { PremiumPoliciesSection } from "../sections/PremiumPoliciesSection";
import { PremiumProgrammableWidgetSection } from "../sections/PremiumProgrammableWidgetSection";
import { PremiumSocialSection } from "../sections/PremiumSocialSection";
import { PremiumTestimonialsSection } from "../sections/PremiumTestimonialsSection";
import type { SectionProps } from "../storefrontProps";
import { AnnouncementBar } from "./AnnouncementBar";
import { BenefitsSection } from "./BenefitsSection";
import { ButtonSection, LinkSection } from "./CallToAction";
import { FormSection } from "./FormSection";
import { FreePicture } from "./FreePicture";
import { FreeText } from "./FreeText";
import { PictureAndText } from "./PictureAndText";
import { QuestionsSection } from "./QuestionsSection";
import { DividerLine, EmptySpace } from "./Spacing";

/** All types except those that sell: these need the products, and are drawn by the page itself. */
export type ContentSectionType = Exclude<PremiumPublicSectionType, "catalog" | "featuredProducts" | "layout">;

/** The component for each type of section. A section without contents draws nothing. */
export const contentSections: { [Type in ContentSectionType]: ComponentType<SectionProps<Type>> } = {
  announcement: AnnouncementBar,
  hero: HeroSection,
  benefits: BenefitsSection,
  categories: PremiumCategoryStrip,
  gallery: PictureAndText,
  textImage: PictureAndText,
  testimonials: PremiumTestimonialsSection,
  faq: QuestionsSection,
  /** Shows the store's address, too. */
  contact: PremiumLocationSection,
  policies: PremiumPoliciesSection,
  newsletter: FormSection,
  programmableWidget: PremiumProgrammableWidgetSection,
  text: FreeText,
  image: FreePicture,
  button: ButtonSection,
  link: LinkSection,
  divider: DividerLine,
  spacer: EmptySpace,
};

/** Links to the store's posts on social networks. Only stores without designed pages show them as a section. */
export const SocialPosts: ComponentType<Pick<SectionProps, "store">> = PremiumSocialSection;
