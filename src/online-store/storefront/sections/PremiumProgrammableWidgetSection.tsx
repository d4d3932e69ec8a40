/*
 * Draws the owner's code in a frame below an optional title, or nothing when no code is left after
 * sanitizing.
 */
import { sanitizePremiumCustomCode } from "../../../store-design/customCode";
import { StoreCodeFrame } from "../StoreCodeFrame";
import type { SectionProps } from "../storefrontProps";
import { SectionHeading, StoreSection } from "./StoreSection";

/** Runs the owner's own code, isolated from the page and without any rights. */
export function PremiumProgrammableWidgetSection({ id, settings }: SectionProps<"programmableWidget">) {
  const { title = "", code, height } = settings ?? {};
  if (!sanitizePremiumCustomCode(code)) return null;
  // The frame gets a title of its own when the owner gave none, since screen readers announce a
  // frame by it.
  return (
    <StoreSection data-premium-programmable-widget={id}>
      <SectionHeading title={title} />
      <StoreCodeFrame code={code ?? ""} height={height} title={title || "Funcion programada de la tienda"} />
    </StoreSection>
  );
}
