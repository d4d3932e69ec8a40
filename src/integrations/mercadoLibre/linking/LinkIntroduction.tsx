/*
 * Draws the fixed instructions above the listings, with a button that calls onLeave and a link for
 * creating a listing on the marketplace. It has no state and makes no requests; LinkView passes
 * its own leave function, which clears the channel's error before closing.
 */
import { ArrowLeft } from "lucide-react";
import { mercadoLibrePublishUrl } from "../../../core/settings/deploymentSettings";
import { NewTabLink } from "../../../ui/controls/NewTabLink";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";

/** Explains the roles: the marketplace manages the listings, and Quorvi their stock. */
export function LinkIntroduction({ onLeave }: { onLeave: () => void }) {
  // The fragment adds no element of its own, so the button and the section become direct children
  // of the parent's layout.
  return (
    <>
      <QuorviSecondaryButton icon={ArrowLeft} onClick={onLeave} className="self-start">
        Volver
      </QuorviSecondaryButton>
      <section className="flex flex-col items-start gap-3 rounded-card bg-surface-2 p-4 text-small">
        <h3 className="font-semibold text-body">Vincula lo que ya creaste en Mercado Libre</h3>
        <ol className="list-decimal space-y-1 pl-5">
          <li>Crea primero la publicacion, sus variaciones, fotos y precio en Mercado Libre.</li>
          <li>Vuelve aqui y elige el producto equivalente de Quorvi.</li>
          <li>Relaciona cada variable. Desde ese momento el stock de Quorvi sera la fuente principal.</li>
        </ol>
        <NewTabLink href={mercadoLibrePublishUrl} className="text-body">
          Crear en Mercado Libre
        </NewTabLink>
      </section>
    </>
  );
}
