/*
 * Holds the picture animations that can be chosen, with their Spanish texts, and derives the
 * normalizer from the same list.
 */
import { entryOf } from "./settingReaders";

/** The animations with which a picture appears. */
export const premiumAnimationPresets = [
  { id: "none", label: "Ninguna", description: "Sin movimiento, maxima sobriedad." },
  { id: "fade", label: "Fade", description: "Entrada suave para imagenes editoriales." },
  { id: "slide", label: "Slide", description: "Desplazamiento corto y elegante." },
  { id: "slide-up", label: "Subir", description: "Aparicion vertical moderna." },
  { id: "zoom", label: "Zoom", description: "Enfoque sutil para producto protagonista." },
  { id: "reveal-left", label: "Reveal", description: "Entrada lateral para bloques visuales." },
] as const;

/**
 * Takes the whole list, so a preset added above needs no second entry here.
 */
export const normalizePremiumAnimation = entryOf(premiumAnimationPresets);
