export { capEventIcon } from './capEventIcon';
export { capSeverityColors, capSeverityOrder, type CapSeverity } from './capSeverity';
