import { useState } from "react";
import BusinessProfileWizard from "../../admin/businessProfile/BusinessProfileWizard";
import { applyBusinessProfile } from "../actions/store";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import OtherStoreButtons from "./OtherStoreButtons";

/**
 * A new store opens once its owner has said what kind of business it is. That takes a network, and customers may be waiting
 * in another store.
 */
export default function BusinessTypeStep() {
  const store = getActiveStore(useSession(), useCollections());
  const [isSaving, setIsSaving] = useState(false);
  const complete = async (profile: Parameters<typeof applyBusinessProfile>[0]) => {
    setIsSaving(true);
    await applyBusinessProfile(profile);
    setIsSaving(false);
  };
  return (
    <BusinessProfileWizard
      isOpen
      onboarding
      store={store ?? {}}
      saving={isSaving}
      wayOut={store && <OtherStoreButtons storeId={store.id} />}
      onComplete={complete}
    />
  );
}
