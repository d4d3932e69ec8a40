import { type PermissionId, togglePermissionInList } from "../../core/rules/permissions";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { getPermissionLabel } from "./profilePermissions";

interface PermissionListProps {
  permissions: string[];
  offered: readonly PermissionId[];
  restaurantMode: boolean;
  onChange: (permissions: string[]) => void;
}

export function PermissionList({ permissions, offered, restaurantMode, onChange }: PermissionListProps) {
  const chosen = offered.filter((id) => permissions.includes(id));
  return (
    <details className="@container rounded-control bg-surface-2 px-3 py-2">
      <summary className="min-h-9 cursor-pointer content-center font-medium">
        {`${restaurantMode ? "Áreas y permisos" : "Permisos adicionales"} (${chosen.length})`}
      </summary>
      <div className="grid gap-x-4 @md:grid-cols-2">
        {offered.map((id) => (
          <QuorviCheckbox
            key={id}
            label={getPermissionLabel(id, restaurantMode)}
            checked={permissions.includes(id)}
            onChange={({ target }) => onChange(togglePermissionInList(permissions, id, target.checked))}
          />
        ))}
      </div>
    </details>
  );
}
