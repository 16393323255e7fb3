export {
  currentTrash,
  currentTrashOrgId,
  removeFromCurrentTrash,
  setCurrentTrashOrg,
  type CurrentTrash,
} from './currentTrash';
