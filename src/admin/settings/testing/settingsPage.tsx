import { type ComponentType, useState } from "react";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { SettingsSectionProps } from "../../../store-settings/settingsSection";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { readStoreSettings, type StoreSettingsForm } from "../storeSettingsForm";

interface SettingsPage {
  /** The form with the changes made since the section opened. */
  form: StoreSettingsForm;
  /** Opens the section again for a store, with further props. */
  open: (store?: Partial<StoreRecord>, props?: object) => void;
}

const DEVICE = { primaryColor: "", darkModeEnabled: false, textScale: 1 };
const NO_GOODS = { products: [], sales: [] };

/**
 * Prepares a page for testing a section of the settings or a part of one. Its changes appear in the form and on the
 * page.
 */
export function prepareSettingsPage(Section: ComponentType<never>): SettingsPage {
  const show = prepareTestPage();
  let visits = 0;
  const page: SettingsPage = {
    form: readStoreSettings({ id: "S1" }, DEVICE),
    open(record, props = {}) {
      visits++;
      const store = { id: "S1", name: "Tienda Sol", ...record };
      show(
        <Settings key={visits} page={page} Section={Section as ComponentType<object>} store={store} props={props} />,
      );
    },
  };
  return page;
}

interface SettingsProps {
  page: SettingsPage;
  Section: ComponentType<object>;
  store: StoreRecord;
  props: object;
}

function Settings({ page, Section, store, props }: SettingsProps) {
  const [values, setValues] = useState(() => readStoreSettings(store, DEVICE));
  page.form = values;
  const change: SettingsSectionProps<StoreSettingsForm>["change"] = (patch) =>
    setValues((before) => ({ ...before, ...(typeof patch === "function" ? patch(before) : patch) }));
  return <Section {...{ values, change, store, restaurantMode: false, askedPart: "", goods: NO_GOODS }} {...props} />;
}
