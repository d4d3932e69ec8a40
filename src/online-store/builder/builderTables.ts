import {
  AppWindow,
  ChartNoAxesCombined,
  CircleQuestionMark,
  Code,
  Columns2,
  FileText,
  History,
  Image,
  Images,
  Layers,
  LayoutGrid,
  LayoutTemplate,
  Link,
  type LucideIcon,
  Megaphone,
  Minus,
  Monitor,
  Palette,
  Plus,
  Search,
  ShieldCheck,
  ShoppingBag,
  Smartphone,
  Space,
  SquareMousePointer,
  Star,
  Tablet,
  TextInitial,
} from "lucide-react";
import type { PremiumBreakpoint } from "../../store-design/designSystem/recipes";
import type { PremiumSectionType } from "../../store-design/sectionTypes";

interface TableEntry<Id extends string> {
  id: Id;
  label: string;
  icon: LucideIcon;
}

export type PremiumBuilderPanelId =
  "insert" | "templates" | "maturity" | "design" | "content" | "code" | "seo" | "layers" | "history";

/** The tools on the left, from top to bottom. */
export const premiumBuilderPanelTabs: readonly TableEntry<PremiumBuilderPanelId>[] = [
  { id: "insert", label: "Insertar", icon: Plus },
  { id: "templates", label: "Plantillas", icon: LayoutTemplate },
  { id: "maturity", label: "Revisión", icon: ChartNoAxesCombined },
  { id: "design", label: "Diseño", icon: Palette },
  { id: "content", label: "Contenido", icon: FileText },
  { id: "code", label: "Funciones", icon: Code },
  { id: "seo", label: "Google", icon: Search },
  { id: "layers", label: "Secciones", icon: Layers },
  { id: "history", label: "Historial", icon: History },
];

/** The screens that a page is designed for, and the width that the canvas has for each. */
export const premiumBuilderViewports: readonly (TableEntry<PremiumBreakpoint> & { canvasWidth: number })[] = [
  { id: "desktop", label: "Desktop", icon: Monitor, canvasWidth: 1_040 },
  { id: "tablet", label: "Tablet", icon: Tablet, canvasWidth: 760 },
  { id: "mobile", label: "Movil", icon: Smartphone, canvasWidth: 390 },
];

export const premiumSectionTypeIcons: Readonly<Record<PremiumSectionType, LucideIcon>> = {
  header: AppWindow,
  announcement: Megaphone,
  hero: Image,
  benefits: ShieldCheck,
  categories: LayoutGrid,
  featuredProducts: Star,
  catalog: ShoppingBag,
  gallery: Images,
  textImage: Columns2,
  testimonials: TextInitial,
  faq: CircleQuestionMark,
  contact: TextInitial,
  policies: FileText,
  newsletter: TextInitial,
  programmableWidget: Code,
  layout: LayoutGrid,
  text: TextInitial,
  image: Image,
  button: SquareMousePointer,
  link: Link,
  divider: Minus,
  spacer: Space,
  footer: AppWindow,
};

/** How many of the owner's own functions one page may run. */
export const PREMIUM_PAGE_WIDGET_LIMIT = 3;

export interface PremiumCustomCodeDraft {
  /** The id of the section; empty for a function that isn't on a page yet. */
  sectionId: string;
  title: string;
  code: string;
  /** The height as it was typed. */
  height: number | string;
}

export const defaultPremiumCustomCodeWidget: Readonly<PremiumCustomCodeDraft> = {
  sectionId: "",
  title: "Funcion personalizada",
  code: "",
  height: 420,
};
