export {
  currentTrash,
  currentTrashOrgId,
  removeFromCurrentTrash,
  retryCurrentTrash,
  setCurrentTrashOrg,
  type CurrentTrash,
} from './currentTrash';
