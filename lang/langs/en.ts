/**
 * Has no entries, yet its presence makes readTables list `langs` as a group.
 */
export default {};
