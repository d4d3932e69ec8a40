/*
 * Draws a card with the title, the height and a fixed explanation in place of a programmable
 * widget, and takes nothing else from its settings.
 */
import { CodeXml } from "lucide-react";
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import { SectionHeading, StoreSection } from "../../../storefront/sections/StoreSection";
import type { CanvasContentsProps } from "./canvasContents";

/** Stands in for a function of the owner's own, whose code only runs on the public page. */
export function WidgetSummary({ section }: CanvasContentsProps) {
  // The cast relies on the caller to pass no other type of section. The title may be empty: the ||
  // below replaces an empty text as well, which ?? would keep.
  const { title, height } = (section as PremiumBuilderSection<"programmableWidget">).settings;
  return (
    <StoreSection>
      <div className="rounded-[max(8px,var(--premium-radius))] border border-current/40 border-dashed p-6">
        <CodeXml size={26} strokeWidth={1.7} aria-hidden className="mb-3 text-(--section-mark)" />
        <SectionHeading title={title || "Funcion personalizada"} text={EXPLANATION} className="mb-3!" />
        <p className="font-semibold text-small">Alto: {height}px</p>
      </div>
    </StoreSection>
  );
}

const EXPLANATION =
  "El codigo se ejecuta aislado en la pagina publica. El editor muestra este resumen para proteger la estabilidad durante el diseno.";
