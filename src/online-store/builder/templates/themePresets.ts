/*
 * Offers six fixed looks and applies one to a store's document. A preset's id leads from the list
 * to applyPremiumThemePreset, which lays the preset's theme over the current one, normalizes the
 * result and hands it to changePremiumBuilder as the only change. Both ways to the table go
 * through listPremiumThemePresets, which builds new objects at each call, so a caller can edit
 * what it gets without altering the table. Applying a preset to a published document also makes it
 * a draft again.
 */
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumBuilderTheme, type PremiumBuilderTheme } from "../../../store-design/builderTheme";
import { changePremiumBuilder } from "../../../store-design/editing/documentChanges";

/** A ready look for the whole store: its fonts, shapes and colours. The contents of the pages stay as they are. */
interface PremiumThemePreset {
  id: string;
  name: string;
  description: string;
  /** The mood, in two words. */
  tone: string;
  palette: PremiumBuilderTheme["palette"];
  theme: PresetTheme;
}

/**
 * Leaves out what a preset doesn't decide. storefrontStyle and productDetailMode are set by a site
 * kit, so a store with product pages keeps them. The tokens of designSystem follow from the theme
 * when it is normalized: after "bold_catalog" the accent token is "#ef4444", like the palette's.
 */
type PresetTheme = Omit<PremiumBuilderTheme, "designSystem" | "storefrontStyle" | "productDetailMode">;

/**
 * `as const` keeps each value as a literal type, which lets the return type of
 * listPremiumThemePresets compare it with the values that a theme field accepts.
 */
const presets = [
  {
    id: "editorial_natural",
    name: "Editorial natural",
    tone: "Calma premium",
    description: "Suave, organico y refinado para marcas de bienestar, belleza o productos artesanales.",
    look: {
      typography: "editorial",
      buttonStyle: "rounded",
      cardStyle: "editorial",
      spacingScale: "airy",
      sectionWidth: "wide",
      shadowStyle: "soft",
      radius: 22,
    },
    palette: { primary: "#2e5e3e", secondary: "#1f2a22", accent: "#8aa37d", background: "#f7f7f1", text: "#1a1a1a" },
  },
  {
    id: "luxury_minimal",
    name: "Lujo minimal",
    tone: "Elegante sobrio",
    description: "Contraste sobrio, tarjetas limpias y sensacion editorial para productos premium.",
    look: {
      typography: "classic",
      buttonStyle: "solid",
      cardStyle: "minimal",
      spacingScale: "airy",
      sectionWidth: "contained",
      shadowStyle: "none",
      radius: 12,
    },
    palette: { primary: "#050505", secondary: "#2f2f2f", accent: "#b79b64", background: "#fbfaf7", text: "#111111" },
  },
  {
    id: "tech_clean",
    name: "Tech limpio",
    tone: "Moderno claro",
    description: "Preciso, moderno y escaneable para tecnologia, accesorios y catalogos tecnicos.",
    look: {
      typography: "geometric",
      buttonStyle: "pill",
      cardStyle: "elevated",
      spacingScale: "balanced",
      sectionWidth: "wide",
      shadowStyle: "soft",
      radius: 18,
    },
    palette: { primary: "#0f172a", secondary: "#334155", accent: "#2563eb", background: "#f8fafc", text: "#0f172a" },
  },
  {
    id: "warm_food",
    name: "Calido gastronomico",
    tone: "Calido comercial",
    description: "Cercano y apetitoso para alimentos, restaurantes, panaderias y marcas caseras.",
    look: {
      typography: "humanist",
      buttonStyle: "rounded",
      cardStyle: "soft",
      spacingScale: "balanced",
      sectionWidth: "contained",
      shadowStyle: "soft",
      radius: 20,
    },
    palette: { primary: "#7c2d12", secondary: "#3f2414", accent: "#f59e0b", background: "#fff7ed", text: "#2f1b10" },
  },
  {
    id: "bold_catalog",
    name: "Catalogo visual",
    tone: "Venta directa",
    description: "Alto impacto, botones fuertes y cards marcadas para vender desde producto.",
    look: {
      typography: "geometric",
      buttonStyle: "pill",
      cardStyle: "elevated",
      spacingScale: "compact",
      sectionWidth: "full",
      shadowStyle: "deep",
      radius: 24,
    },
    palette: { primary: "#000000", secondary: "#1f2937", accent: "#ef4444", background: "#ffffff", text: "#111827" },
  },
  {
    id: "service_trust",
    name: "Servicio confiable",
    tone: "Confianza clara",
    description: "Claro, institucional y tranquilo para negocios de servicios o atencion consultiva.",
    look: {
      typography: "humanist",
      buttonStyle: "outline",
      cardStyle: "soft",
      spacingScale: "balanced",
      sectionWidth: "wide",
      shadowStyle: "soft",
      radius: 16,
    },
    palette: { primary: "#164e63", secondary: "#155e75", accent: "#0f766e", background: "#f0fdfa", text: "#172554" },
  },
] as const;

/** Returns copies of the presets, in the order in which the designer offers them. */
export function listPremiumThemePresets(): PremiumThemePreset[] {
  // `look` is folded into theme and doesn't appear by itself in the result. The name goes into
  // both the preset and its theme, so applying a preset renames the store's theme too. The palette
  // is copied twice, so the two copies can change apart.
  return presets.map(({ look, palette, ...preset }) => ({
    ...preset,
    palette: { ...palette },
    theme: { name: preset.name, ...look, palette: { ...palette } },
  }));
}

/** Applies a preset. An unknown id leaves the document unchanged. */
export function applyPremiumThemePreset(document: PremiumBuilder, presetId: string): PremiumBuilder {
  const preset = listPremiumThemePresets().find(({ id }) => id === presetId);
  // Returns the very same object, so a caller can tell with === that nothing was applied.
  if (!preset) return document;
  // The preset is spread last so that it wins, and what it doesn't set stays from the document.
  // That includes the old designSystem, so normalizing has to follow the merge for the tokens to
  // match the new palette.
  return changePremiumBuilder(document, {
    theme: normalizePremiumBuilderTheme({ ...document.theme, ...preset.theme }),
  });
}
