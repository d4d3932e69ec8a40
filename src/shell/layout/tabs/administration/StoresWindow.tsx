import type { AdminWindowProps } from "../../../../admin/adminSections";
import { StoresSection } from "../../../../admin/stores/StoresSection";
import { useOpenStore } from "../../../state/openStore";

export default function StoresWindow(props: AdminWindowProps) {
  const { store } = useOpenStore();
  return store ? <StoresSection {...props} store={store} /> : null;
}
