import { Component, type ReactNode } from 'react';

interface FaultBoundaryProps {
  /** Takes the broken content away; what it puts in its place can offer another try. */
  onFault: () => void;
  children: ReactNode;
}

/** Keeps a fault in one page from taking the whole app down. */
export class FaultBoundary extends Component<FaultBoundaryProps, { isBroken: boolean }> {
  override state = { isBroken: false };

  static getDerivedStateFromError = () => ({ isBroken: true });

  override componentDidCatch() {
    this.props.onFault();
  }

  override render() {
    return this.state.isBroken ? null : this.props.children;
  }
}
