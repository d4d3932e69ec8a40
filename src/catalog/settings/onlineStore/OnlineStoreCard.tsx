/*
 * Shows pilot stores the controls of their online store, and other stores a fixed notice. The
 * pilot card works with two states of the same store: `values` holds the form with its unsaved
 * edits, and `store` is the saved record. The switch shows the form, the link to the site follows
 * the saved record, and the steps for the design compare the two. Edits go back through `change`,
 * and the designer is opened by the parent through `onDesignStore`.
 */
import { Palette } from "lucide-react";
import { useState } from "react";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { hasPublicCatalog } from "../../../core/rules/storeStatus";
import { isPremiumStorePilotStore } from "../../../store-design/pilotStores";
import { getPremiumStoreProfile } from "../../../store-design/storeLinks";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { NewTabLink } from "../../../ui/controls/NewTabLink";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { getOnlineStoreUrl, getStoreSubdomainUrl } from "../../buyerLinks";
import type { CatalogBlockProps } from "../catalogBlock";
import { isReachable } from "../catalogContactSettings";
import { DesignSteps } from "./DesignSteps";
import { OnlineStoreVisibilityToggle } from "./OnlineStoreVisibilityToggle";

/** A few stores test the designed online store. All others read that it is coming soon. */
export function OnlineStoreCard(props: CatalogBlockProps) {
  // The pilot card is a component of its own, so its state exists only for pilot stores and no
  // hook is called conditionally.
  return isPremiumStorePilotStore(props.store) ? <PilotCard {...props} /> : <ComingSoonCard />;
}

function ComingSoonCard() {
  return (
    <section
      data-premium-store-coming-soon
      className="flex flex-col gap-2 rounded-card border border-line border-dashed p-4"
    >
      <div className="flex flex-wrap items-start justify-between gap-2">
        <div>
          <h3 className="font-semibold">Tienda Web Premium</h3>
          <p className="text-muted text-small">Una experiencia web avanzada para tu marca</p>
        </div>
        <QuorviStatusBadge label="Próximamente" />
      </div>
      <p className="text-small">
        Estamos terminando esta experiencia en un piloto privado antes de habilitarla para más tiendas.
      </p>
    </section>
  );
}

function PilotCard(props: CatalogBlockProps) {
  const { values, change, store, onDesignStore } = props;
  const [isOpen, setOpen] = useState(false);
  // This is the saved state, not the form's. The toggle needs both, because it reports unsaved
  // settings while `values.premiumStoreEnabled` differs from `enabled`.
  const { enabled, published, noindex } = getPremiumStoreProfile(store);
  // A published store with `noindex` doesn't count as live. With both set to true, the toggle says
  // "Borrador" and the button to the site is disabled.
  const isLive = published && !noindex;
  // The warning about contacts appears as soon as the online store and the catalog are both on in
  // the form, even before they are saved. The link needs a live store and a public catalog in the
  // saved record. It prefers the store's subdomain and otherwise uses the address that is built
  // with the account's data owner. If either condition fails, a disabled button takes the link's
  // place.
  return (
    <FoldedBlock
      title="Tienda Online Premium"
      text="Experiencia web profesional"
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
    >
      <OnlineStoreVisibilityToggle
        enabled={values.premiumStoreEnabled}
        savedEnabled={enabled}
        published={isLive}
        onChange={(premiumStoreEnabled) => change({ premiumStoreEnabled })}
      />
      <DesignSteps {...props} />
      {values.premiumStoreEnabled && values.catalogEnabled && !isReachable(values, store) && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          Los compradores aún no pueden escribirte: agrega tu número en «Contactos por WhatsApp», más arriba.
        </p>
      )}
      <QuorviPrimaryButton icon={Palette} onClick={onDesignStore}>
        Diseñar tienda web premium
      </QuorviPrimaryButton>
      {isLive && hasPublicCatalog(store) ? (
        <NewTabLink href={getStoreSubdomainUrl(store) || getOnlineStoreUrl(store, getAccountDataOwner())}>
          Abrir sitio publico
        </NewTabLink>
      ) : (
        <QuorviSecondaryButton disabled>Abrir sitio publico</QuorviSecondaryButton>
      )}
    </FoldedBlock>
  );
}
