/** On the window, when nobody looks at the application any more or the phone lacks memory: cameras and the like close. */
export const RELEASE_RESOURCES_EVENT = "quorvi:release-transient-resources";

/** When somebody looks at it again. */
export const RESTORE_RESOURCES_EVENT = "quorvi:restore-transient-resources";
