import type { ComponentType } from "react";
import type { PremiumPublicSectionType } from "../../../store-design/sectionTypes";
import type { SectionProps } from "../storefrontProps";
import { PlainSection } from "./PlainSection";

/** Those that sell are drawn by the page itself, which knows the products. */
export type ContentSectionType = Exclude<PremiumPublicSectionType, "catalog" | "featuredProducts" | "layout">;

/** What a store says of itself, by the type of its section. Without anything to say, a section draws nothing. */
export const contentSections: { [Type in ContentSectionType]: ComponentType<SectionProps<Type>> } = {
  announcement: PlainSection,
  hero: PlainSection,
  benefits: PlainSection,
  categories: PlainSection,
  gallery: PlainSection,
  textImage: PlainSection,
  testimonials: PlainSection,
  faq: PlainSection,
  /** Also where the store is. */
  contact: PlainSection,
  policies: PlainSection,
  newsletter: PlainSection,
  programmableWidget: PlainSection,
  text: PlainSection,
  image: PlainSection,
  button: PlainSection,
  link: PlainSection,
  divider: PlainSection,
  spacer: PlainSection,
};

/** The store's posts elsewhere. Only stores without designed pages show them as a section. */
export const SocialPosts: ComponentType<Pick<SectionProps, "store">> = () => null;
