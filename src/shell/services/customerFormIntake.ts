import { useEffect } from "react";
import { importPublicCustomerForm } from "../../customers/customerFormIntake";
import { isCustomerUpdateRequest } from "../../local-first/publicInboxReads";
import { onCloudRecordsWritten } from "../actions/cloudRecords";
import { readInTurn } from "../loading/refreshCollections";
import { readAllRecords } from "../loading/wholeLists";
import { notifyAuthorizationEvent } from "../notifications/teamNotices";
import { useBuyersRecords } from "../state/buyersInbox";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** Saves what buyers sent about themselves with the store's customers, unless somebody has to decide about it. */
export function useCustomerFormIntake(): void {
  const storeId = useSession(getActiveStoreId);
  const forms = useBuyersRecords((inbox) => inbox.forms);
  useEffect(() => {
    if (storeId) void importPublicCustomerForms(storeId, forms);
  }, [storeId, forms]);
}

type Forms = ReturnType<typeof useBuyersRecords.getState>["forms"];

/** The list changes with each of them. */
const inProgress = new Set<string>();

async function importPublicCustomerForms(storeId: string, forms: Forms): Promise<void> {
  const asked = forms.filter(
    (form) => form.storeId === storeId && isCustomerUpdateRequest(form) && !inProgress.has(form.id),
  );
  if (asked.length === 0) return;
  for (const { id } of asked) inProgress.add(id);
  try {
    // Pages show only some of the customers, or none: whoever is missing here would be added a second time.
    if (!(await readInTurn("customers", storeId))) return;
    for (const form of asked) {
      await importPublicCustomerForm(form, await readAllRecords("customers", storeId), {
        onCloudRecordsWritten,
        onCustomersWritten: (customers) => onCloudRecordsWritten("customers", customers),
        onAuthorizationRequested: notifyAuthorizationEvent,
      });
    }
  } catch (error) {
    console.warn("Los formularios de clientes esperan:", error);
  } finally {
    for (const { id } of asked) inProgress.delete(id);
  }
}
