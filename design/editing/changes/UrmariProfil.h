// What has to follow when a side of the outer frame gets another profile.
#pragma once

class TFereastraUsa;
class TLatura;
class TStringTreeNode;

// Removes the side's additional profiles whose list of frames lacks its profile. Each is told to the node; without one the
// engine shows it.
void StergeProfileSupNepermise(const TLatura& latura, TStringTreeNode* nod);

// Gives the sashes that stand on the frame profile with that id the drip profile that suits them now.
void PuneLacrimareleImplicite(TFereastraUsa& fer, int idProfilJos);
