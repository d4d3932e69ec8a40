import type { ComponentProps } from "react";
import { FieldFrame } from "./FieldFrame";

interface LabelledFieldProps extends Pick<ComponentProps<typeof FieldFrame>, "hint" | "className" | "children"> {
  label: string;
}

/** For controls that have a name of their own, such as those that open a sheet. */
export function LabelledField(props: LabelledFieldProps) {
  return <FieldFrame {...props} isGroup />;
}
