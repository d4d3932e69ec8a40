import { profileFollower } from "./deviceAccess/followProfiles";
import type { Follower } from "./followWrites";

/** All of them, wherever they run. */
export const followers: readonly Follower[] = [profileFollower];
