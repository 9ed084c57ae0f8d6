// The source that carries the shared precompiled header.
